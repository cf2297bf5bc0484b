import { logger } from '#main/log.ts';
import type { SuggestionCardModel } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { Point } from './placement.ts';
import { heightOf, modelOf, type PopupCard } from './popupCard.ts';

const log = logger('suggestions');

const FORGOTTEN_MS = 12_000;

/** The window, which never takes the keyboard. */
export interface PopupWindow {
  /** False when it is gone; it may come back. */
  exists(): boolean;
  show(at: Point, height: number): void;
  place(at: Point, height: number): void;
  hide(): void;
  send(model: SuggestionCardModel): void;
}

interface PopupNeeds {
  window: PopupWindow;
  /** Resolves when the place is as good as it gets; false keeps the popup away. */
  prepare(card: PopupCard): Promise<boolean>;
  placeFor(height: number): Point;
  keys: { take(card: PopupCard): void; release(): void; arrows(card: PopupCard): boolean };
  shown(card: PopupCard): void;
}

export interface Popup {
  /** What is seen; null while nothing is. */
  card(): PopupCard | null;
  shownAt(): number;
  /** Comes up with this card, or changes to it. */
  show(card: PopupCard): Promise<void>;
  /** Selects another row of the card that is seen. */
  select(index: number): void;
  /** Moves the popup to where the caret is now. */
  move(): void;
  /** Every way of ending it ends here. */
  hide(): void;
}

export const createPopup = ({ window, prepare, placeFor, keys, shown }: PopupNeeds): Popup => {
  const timers = timerBag();
  const latest = requestToken();
  let current: PopupCard | null = null;
  let shownAt = 0;

  const send = (card: PopupCard, fresh: boolean) => window.send(modelOf(card, fresh, keys.arrows(card)));
  const watch = () =>
    timers.after('forgotten', FORGOTTEN_MS, () => {
      log.info('watchdog hide — no update within the safety window');
      hide();
    });
  const hide = () => {
    latest.cancel();
    timers.stopAll();
    keys.release();
    if (!current) return;
    current = null;
    window.hide();
  };

  return {
    card: () => current,
    shownAt: () => shownAt,
    async show(card) {
      const isLatest = latest.next();
      const wanted = await prepare(card);
      if (!isLatest()) return;
      if (!wanted || !window.exists()) {
        hide();
        return;
      }
      const fresh = current === null;
      current = card;
      try {
        const height = heightOf(card);
        const place = placeFor(height);
        keys.take(card);
        send(card, fresh);
        if (fresh) {
          shownAt = Date.now();
          window.show(place, height);
          shown(card);
        } else window.place(place, height);
      } catch (error) {
        // Nobody would see what the keys belong to.
        log.warn('could not be shown:', error);
        hide();
        return;
      }
      watch();
    },
    select(index) {
      if (!current || current.kind === 'offer') return;
      current = { ...current, selected: index };
      send(current, false);
      watch();
    },
    move() {
      if (!current) return;
      const height = heightOf(current);
      window.place(placeFor(height), height);
    },
    hide,
  };
};
