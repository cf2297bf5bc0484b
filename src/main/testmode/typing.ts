/** Types text as a person at the keyboard would, by the keys that the active layout has for it. */
import type { RealCharKey } from '#main/layout/testLayouts.ts';
import type { PressTestKey } from '#main/ports/testKeys.ts';
import { pause } from '#shared/pause.ts';
import { errorMessage } from '#shared/plainError.ts';

export interface Typed {
  typed: number;
  /** What no key of this layout types. */
  missing: string[];
  error?: string;
}

const FOCUS_MS = 80;
const KEY_MS = 30;

interface Needs {
  chars: ReadonlyMap<string, RealCharKey> | null;
  press: PressTestKey | null;
  focus(): void;
  /** Why the next key must not be pressed. */
  obstacle(): string | null;
}

export const typeNatively = async (
  text: string,
  { chars, press, focus, obstacle }: Needs,
): Promise<Typed> => {
  const answer: Typed = { typed: 0, missing: [] };
  if (!chars) return { ...answer, error: 'no real layout map' };
  focus();
  await pause(FOCUS_MS);
  if (!press) {
    return { ...answer, error: 'XTest unavailable (libXtst missing / Wayland without XWayland)' };
  }
  for (const char of text) {
    const error = obstacle();
    if (error) return { ...answer, error };
    const key = chars.get(char);
    try {
      if (key && (await press(key))) {
        answer.typed += 1;
        await pause(KEY_MS);
        continue;
      }
    } catch (failure) {
      return { ...answer, error: errorMessage(failure) };
    }
    answer.missing.push(char);
  }
  return answer;
};
