import { logger } from '#main/log.ts';
import type { LayoutBackend } from './layoutBackend.ts';
import { isUsableLayoutMap, type LayoutKeyEntry, type LayoutMap } from './layoutMap.ts';

const log = logger('layoutDecoder');

/** What `decode` answers for a dead key. */
export const DEAD_KEY_PENDING = '';

/** The whole map, for support: which layout a user has cannot be guessed. */
const dump = (system: string, id: string, capsLock: boolean, map: LayoutMap) => {
  const keys = [...map].map(([kc, key]) => ({
    kc,
    native: key.sc,
    base: key.base,
    shift: key.shift,
    altgr: key.altgr,
    dB: key.deadBase,
    dS: key.deadShift,
    dA: key.deadAltgr,
  }));
  log.debug(`DUMP ${system} layout=${id} caps=${capsLock} ${JSON.stringify(keys)}`);
};

/** Reads keys as the application in front does. */
export interface LayoutDecoder {
  isAvailable(): boolean;
  refreshOnKeystroke(): void;
  refreshNow(): void;
  /** Whether the system answered; the last layout stays when it did not. */
  refreshLayout(): boolean;
  /** Null when the key types nothing. */
  decode(keycode: number, shift: boolean, ctrl: boolean, alt: boolean, meta: boolean): string | null;
  /** The accent of the last dead key, once. */
  consumeLastDeadKeyChar(): string | null;
  noteCapsLockKeydown(): void;
  hasAltGrLayer(): boolean;
  isComposeKey(keycode: number): boolean;
  /** The hook code of the key whose place this one has taken; else its own. */
  actsAs(keycode: number): number;
  getCurrentLayoutId(): string;
  currentMap(): LayoutMap | null;
  /** The maps of the layouts that the user can switch to; on Windows of those in use, unless asked for all. */
  installedLayoutMaps(everyLayout?: boolean): (LayoutMap | null)[];
  /** Called after each change of layout. */
  setOnLayoutCommitted(listener: () => void): void;
}

/** One letter in upper case. Unicode makes two of "ß", keyboards its young capital. */
export const upperCase = (text: string) => (text === 'ß' ? 'ẞ' : text.toUpperCase());

/** Letters with their capital on Shift. Others, such as the Czech "ě" on the key of "2", have no place for it. */
const isCasePair = ({ base, shift, deadShift }: LayoutKeyEntry) =>
  shift === null ? !deadShift : /^\p{Ll}$/u.test(base ?? '') && /^\p{Lu}$/u.test(shift);

export const createLayoutDecoder = (backend: LayoutBackend | null): LayoutDecoder => {
  let map: LayoutMap | null = null;
  let layoutId = '';
  let revision: string | undefined;
  let capsLock = false;
  let lastDeadAccent: string | null = null;
  let lastWarning = '';
  let onCommitted = () => {};

  /** The layout is asked for again at every key: one line a cause. */
  const warn = (text: string) => {
    if (text !== lastWarning) log.warn(text);
    lastWarning = text;
  };

  const commitLayoutMap = (system: string, id: string, built: LayoutMap) => {
    if (![...built.values()].some(({ base }) => base)) {
      map = null;
      warn(`${system} map built all-null — keeping US fallback, will retry`);
      return;
    }
    map = built;
    layoutId = id;
    lastWarning = '';
    log.info(`rebuilt ${system} map for layout`, id);
    if (process.env.ZQ_LOG_LEVEL === 'debug') dump(system, id, capsLock, built);
    try {
      onCommitted();
    } catch {
      // A listener's fault changes nothing: the layout has been read.
    }
  };

  const refreshLayout = () => {
    try {
      const active = backend?.active();
      if (!active) return true;
      capsLock = active.capsLock;
      if (map && active.id === layoutId && active.revision === revision) return true;
      commitLayoutMap(backend!.system, active.id, backend!.activeMap());
      revision = active.revision;
      return true;
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      warn(`refreshLayout failed (keeping last map): ${message}`);
      return false;
    }
  };

  const typed = (text: string | null, isDead: boolean, accent: string | null) => {
    if (!isDead) return text;
    lastDeadAccent = accent;
    return DEAD_KEY_PENDING;
  };

  const isAltGr = (ctrl: boolean, alt: boolean) => alt && ctrl === (backend?.system === 'win');

  const decodeLetter = (entry: LayoutKeyEntry, shift: boolean) => {
    const { base, deadBase, deadCharBase, deadShift, deadCharShift, isAlpha } = entry;
    const locked = capsLock && isAlpha;
    const swaps = locked && isCasePair(entry);
    if (shift !== swaps) {
      const text = entry.shift ?? (isAlpha && base ? upperCase(base) : base);
      return typed(text, deadShift, deadCharShift);
    }
    const text = locked && !swaps && base && backend?.system === 'linux' ? upperCase(base) : base;
    return typed(text, deadBase, deadCharBase);
  };

  return {
    isAvailable: () => map !== null,
    refreshOnKeystroke: refreshLayout,
    refreshNow: refreshLayout,
    refreshLayout,
    decode(keycode, shift, ctrl, alt, meta) {
      const entry = map?.get(keycode);
      if (!entry || meta) return null;
      if (isAltGr(ctrl, alt)) {
        return shift
          ? typed(entry.altgrShift, entry.deadAltgrShift, entry.deadCharAltgrShift)
          : typed(entry.altgr, entry.deadAltgr, entry.deadCharAltgr);
      }
      return ctrl || alt ? null : decodeLetter(entry, shift);
    },
    consumeLastDeadKeyChar() {
      const accent = lastDeadAccent;
      lastDeadAccent = null;
      return accent;
    },
    noteCapsLockKeydown: refreshLayout,
    hasAltGrLayer: () =>
      [...(map?.values() ?? [])].some(
        (key) => key.altgr || key.altgrShift || key.deadAltgr || key.deadAltgrShift,
      ),
    isComposeKey: (keycode) => backend?.composeKeys?.().has(keycode) ?? false,
    actsAs: (keycode) => backend?.movedKeys?.().get(keycode) ?? keycode,
    getCurrentLayoutId: () => layoutId,
    currentMap: () => map,
    installedLayoutMaps(everyLayout = false) {
      try {
        const usable = backend?.installedMaps(everyLayout).filter(isUsableLayoutMap);
        if (usable?.length) return usable;
      } catch {
        // Without the others the active layout is still known.
      }
      return [map];
    },
    setOnLayoutCommitted(listener) {
      onCommitted = listener;
    },
  };
};
