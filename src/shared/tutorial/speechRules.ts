/** What the lesson about dictation makes of the main process's word. */
import type { RequestAnswer } from '../messages.ts';
import type { HelperHealth } from '../records.ts';

/** The keys that are held to speak. */
export const PTT_HOTKEY_LABELS = {
  darwin: 'Ctrl+Cmd',
  linux: 'Ctrl+Super/Win',
  win32: 'Ctrl+Win',
} as const;

export const pttHotkeyLabel = (platform: string | undefined): string =>
  new Map<string, string>(Object.entries(PTT_HOTKEY_LABELS)).get(platform ?? '') ?? PTT_HOTKEY_LABELS.win32;

export type SpeechStatus =
  'ready' | 'starting' | 'listening' | 'processing' | 'success' | 'error' | 'blocked' | 'noResult';

export type SpeechVerdict =
  'appOff' | 'offAccount' | 'offGlobal' | 'unavailable' | 'helperBlocked' | 'noResult';

export type TutorialSpeechArmReply = Partial<RequestAnswer<'armTutorialSpeech'>>;

const VERDICT_BY_CODE = new Map<string | undefined, SpeechVerdict>([
  ['app_off', 'appOff'],
  ['speech_off', 'offAccount'],
  ['global_off', 'offGlobal'],
  ['unavailable', 'unavailable'],
  ['no_result', 'noResult'],
]);
export const verdictOfCode = (code: string | undefined): SpeechVerdict | undefined =>
  VERDICT_BY_CODE.get(code);

/** Null: nothing keeps dictation from starting. */
export const speechPreflight = (
  { armed, active, speechOn, globalOn, helper }: TutorialSpeechArmReply,
  health: HelperHealth['state'] | null = null,
): SpeechVerdict | null => {
  if (armed !== true) return 'unavailable';
  if (active === false) return 'appOff';
  if (speechOn === false) return 'offAccount';
  if (globalOn === false) return 'offGlobal';
  const state = health ?? helper;
  return state === 'blocked' || state === 'missing' ? 'helperBlocked' : null;
};

export const isSpeechBusy = (status: SpeechStatus): boolean =>
  status === 'starting' || status === 'listening' || status === 'processing';

const STATUS_BY_STATE = new Map<string, SpeechStatus>([
  ['blocked', 'blocked'],
  ['starting', 'starting'],
  ['recording', 'listening'],
  ['finalizing', 'processing'],
  ['awaiting_release', 'processing'],
  ['success', 'success'],
  ['error', 'error'],
]);

/** "pendingNoResult": a text may still come for a moment. */
export const nextSpeechStatus = (
  status: SpeechStatus,
  { state }: { state: string },
): SpeechStatus | 'pendingNoResult' => {
  if (state !== 'idle') return STATUS_BY_STATE.get(state) ?? status;
  if (status === 'listening' || status === 'processing') return 'pendingNoResult';
  return status === 'starting' ? 'ready' : status;
};
