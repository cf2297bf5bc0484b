import type { WindowState } from './windowStates.ts';

const MAC_PAUSE_MS = 30;
const MAC_MARGIN_MS = 10;

/** What a window does that has lost the keyboard: stay, hide, or look again in a moment. */
export const afterBlur = (
  { graceUntil, pinned, hidesOnBlur, ignoresNextBlur }: WindowState,
  now: number,
  awayMs = MAC_PAUSE_MS,
  platform: string = process.platform,
): 'stay' | 'hide' | { lookAgainInMs: number } => {
  if (pinned || !hidesOnBlur) return 'stay';
  if (platform !== 'darwin') return now < graceUntil ? 'stay' : 'hide';
  if (ignoresNextBlur) return 'stay';
  // On macOS the focus comes and goes while a window opens.
  return { lookAgainInMs: Math.max(awayMs, graceUntil - now + MAC_MARGIN_MS) };
};
