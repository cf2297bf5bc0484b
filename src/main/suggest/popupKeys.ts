import type { Hotkeys } from '#main/hotkeys/hotkeys.ts';
import { logger } from '#main/log.ts';

const log = logger('suggestions');

export type PopupKey = 'tab' | 'esc' | 'up' | 'down';

export const POPUP_KEYS: Record<PopupKey, string> = { tab: 'Tab', esc: 'Escape', up: 'Up', down: 'Down' };
const idOf = (key: PopupKey) => `suggest:${key}`;
const ARROWS: PopupKey[] = ['up', 'down'];
const MAIN_KEYS: PopupKey[] = ['tab', 'esc'];

/**
 * A press comes on two ways, by the shortcut and by the keyboard's hook, in either order. On a busy machine they lie far
 * apart, and a Tab that counted as typed would leave the word as it is.
 */
const SAME_PRESS_MS = 2000;

/** The keys that belong to the popup while it shows, whatever application is in front. */
export interface PopupKeys {
  take(arrows: boolean): void;
  release(): void;
  hasArrows(): boolean;
  /** Whether this press, which the hook tells of, is the popup's. */
  claims(key: PopupKey): boolean;
}

export interface PopupKeysNeeds {
  hotkeys: Pick<Hotkeys, 'put' | 'remove' | 'isBound'>;
  press(key: PopupKey): void;
}

export const createPopupKeys = ({ hotkeys, press }: PopupKeysNeeds): PopupKeys => {
  const isTaken = (key: PopupKey) => hotkeys.isBound(idOf(key));
  let asked = false;
  /** When the shortcut told of a press that the hook hasn't reported yet, and the other way round. */
  const unheard = new Map<PopupKey, number>();
  const heard = new Map<PopupKey, number>();
  const takeRecent = (times: Map<PopupKey, number>, key: PopupKey) => {
    const at = times.get(key);
    times.delete(key);
    return at !== undefined && Date.now() - at < SAME_PRESS_MS;
  };

  const take = (keys: PopupKey[]) =>
    hotkeys.put(
      ...keys.map((key) => ({
        id: idOf(key),
        accelerator: POPUP_KEYS[key],
        watched: false as const,
        press() {
          if (!takeRecent(heard, key)) unheard.set(key, Date.now());
          press(key);
        },
      })),
    );
  const free = (keys: PopupKey[]) => hotkeys.remove(...keys.map(idOf));
  const hasArrows = () => ARROWS.every(isTaken);

  return {
    take(arrows) {
      if (!asked) {
        asked = true;
        take(MAIN_KEYS);
        for (const key of MAIN_KEYS) {
          if (!isTaken(key))
            log.info(`could not register ${POPUP_KEYS[key]} — it stays with the foreground app`);
        }
      }
      if (arrows === hasArrows()) return;
      if (arrows) take(ARROWS);
      // Both or none: a list in which only one way leads is worse than none.
      if (!arrows || !hasArrows()) free(ARROWS);
    },
    release() {
      asked = false;
      free([...MAIN_KEYS, ...ARROWS]);
    },
    hasArrows,
    claims(key) {
      if (takeRecent(unheard, key)) return true;
      if (!isTaken(key)) return false;
      heard.set(key, Date.now());
      return true;
    },
  };
};
