/** Finds out when the native helper reads no keys although the user types: the dashboard sees them in its own window. */
export const DEAF_MIN_SILENCE_MS = 20_000;
export const DEAF_MIN_DOM_KEYDOWNS = 8;

export interface EvdevDeafInput {
  /** 0 while nothing is watched. */
  silentSince: number;
  now: number;
  keyboards: number;
  uinputOk: boolean;
  domSinceEvdevKey: number;
}

export interface EvdevDeafResult {
  deaf: boolean;
  reason: 'not_armed' | 'no_keyboard' | 'no_uinput' | 'too_early' | 'too_few_dom' | 'deaf';
}

export const evaluateEvdevDeaf = (input: EvdevDeafInput): EvdevDeafResult => {
  const hearing = (reason: EvdevDeafResult['reason']) => ({ deaf: false, reason });
  if (input.silentSince === 0) return hearing('not_armed');
  if (input.keyboards <= 0) return hearing('no_keyboard');
  if (!input.uinputOk) return hearing('no_uinput');
  if (input.now - input.silentSince < DEAF_MIN_SILENCE_MS) return hearing('too_early');
  if (input.domSinceEvdevKey < DEAF_MIN_DOM_KEYDOWNS) return hearing('too_few_dom');
  return { deaf: true, reason: 'deaf' };
};

export interface EvdevDeafSentinel {
  armForHelperSession(now?: number): void;
  noteKeyboardsGained(now?: number): void;
  disarm(): void;
  noteDomKeydown(): void;
  noteEvdevKey(now?: number): void;
  /** True once for each time of deafness. */
  evaluate(keyboards: number, uinputOk: boolean, now?: number): boolean;
  isSuspected(): boolean;
  snapshot(now?: number): {
    armed: boolean;
    suspected: boolean;
    domSinceEvdevKey: number;
    evdevKeys: number;
    silentSec: number;
  };
}

export const createEvdevDeafSentinel = (): EvdevDeafSentinel => {
  let silentSince = 0;
  let domSinceEvdevKey = 0;
  let evdevKeys = 0;
  let suspected = false;

  const listenAnew = (since: number) => {
    silentSince = since;
    domSinceEvdevKey = 0;
    suspected = false;
  };

  return {
    armForHelperSession(now = Date.now()) {
      evdevKeys = 0;
      listenAnew(now);
    },
    noteKeyboardsGained(now = Date.now()) {
      if (silentSince) listenAnew(now);
    },
    disarm() {
      evdevKeys = 0;
      listenAnew(0);
    },
    noteDomKeydown() {
      if (silentSince) domSinceEvdevKey += 1;
    },
    noteEvdevKey(now = Date.now()) {
      if (!silentSince) return;
      evdevKeys += 1;
      listenAnew(now);
    },
    evaluate(keyboards, uinputOk, now = Date.now()) {
      if (suspected) return false;
      suspected = evaluateEvdevDeaf({ silentSince, now, keyboards, uinputOk, domSinceEvdevKey }).deaf;
      return suspected;
    },
    isSuspected: () => suspected,
    snapshot: (now = Date.now()) => ({
      armed: silentSince !== 0,
      suspected,
      domSinceEvdevKey,
      evdevKeys,
      silentSec: silentSince ? Math.round((now - silentSince) / 1000) : 0,
    }),
  };
};
