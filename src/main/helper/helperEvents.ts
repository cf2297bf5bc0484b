/** What the native helper tells the program: one JSON object a line, its kind under "eventType". */

type Raw = Record<string, unknown>;

const numberIn = (value: unknown) => (typeof value === 'number' ? value : undefined);
const textIn = (value: unknown) => (typeof value === 'string' ? value : undefined);

const nothing = () => ({});
const error = (raw: Raw) => ({ error: raw.error });
const answerTo = ({ seq }: Raw) => ({ seq: numberIn(seq) });
const watch = ({ id, chord }: Raw) => ({ id: textIn(id), chord: textIn(chord) ?? '' });
const devices = (raw: Raw) => ({
  keyboards: numberIn(raw.keyboards),
  pointers: numberIn(raw.pointers),
  denied: numberIn(raw.denied),
  deniedUnknown: numberIn(raw.deniedUnknown),
  devices: numberIn(raw.devices),
  added: numberIn(raw.added),
  kind: textIn(raw.kind),
  reason: textIn(raw.reason),
});

const READERS = {
  ready: nothing,
  'hook-install-failed': error,
  'timer-create-failed': error,
  'ptt-down': ({ heldMs, vk }: Raw) => ({ heldMs: numberIn(heldMs) ?? 0, vk: numberIn(vk) }),
  'ptt-up': nothing,
  'inject-done': answerTo,
  'key-on-clear-timeout': answerTo,
  'popup-grab': (raw: Raw) => ({
    active: raw.active === true,
    devices: numberIn(raw.devices),
    reason: textIn(raw.reason) ?? '',
  }),
  'ai-enhance-down': nothing,
  'hotkey-down': watch,
  'hotkey-watch-ok': watch,
  'hotkey-watch-unsupported': watch,
  key: (raw: Raw) => raw,
  'evdev-open': devices,
  'evdev-hotplug': devices,
  'evdev-removed': devices,
  'evdev-permission-regained': devices,
  'evdev-permission-denied': devices,
  'uinput-permission-denied': ({ reason }: Raw) => ({ reason: textIn(reason) }),
  'uinput-ready': nothing,
  'layout-sample': ({ chars }: Raw) => ({ chars: textIn(chars) }),
  pointer: nothing,
  'kbd-activity': nothing,
  'session-change': nothing,
  'raw-input-register-failed': nothing,
  config: (raw: Raw) => raw,
  pong: (raw: Raw) => raw,
};

export type HelperEvents = { [Kind in keyof typeof READERS]: ReturnType<(typeof READERS)[Kind]> };
export type HelperEventKind = keyof HelperEvents;
export type EvdevDeviceReport = HelperEvents['evdev-open'];

/** What only the helpers for Linux may say. */
const LINUX_ONLY = /^(ai-enhance-down|hotkey-|key$|evdev-|uinput-|layout-sample|pointer)/;

/** Undefined for a kind that this program doesn't know. */
export const readHelperEvent = (
  raw: Raw,
  platform: NodeJS.Platform,
): { kind: HelperEventKind; fields: unknown } | undefined => {
  const kind = raw.eventType as HelperEventKind;
  if (!Object.hasOwn(READERS, kind) || (platform !== 'linux' && LINUX_ONLY.test(kind))) return undefined;
  return { kind, fields: READERS[kind](raw) };
};
