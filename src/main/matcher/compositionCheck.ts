import { waitUntil } from '#shared/waitUntil.ts';
import type { ComposedKeys } from './composedKeys.ts';
import type { MatcherDeps } from './matcherDeps.ts';

const SHOWS_WITHIN_MS = 150;

/** Answers whether what the keys spell is still being composed: then no such text stands in the application. */
export const createCompositionCheck = (
  { platform, layout, inputMethod, textBeforeCaret }: MatcherDeps,
  composedKeys: ComposedKeys | undefined,
) => {
  /** Some input methods tell nobody what they do; the application may tell what it has got. */
  const isMissing = async (typed: string) => {
    let before: string | null = null;
    await waitUntil(
      async () => {
        before = (await textBeforeCaret?.readLinuxTextBeforeCaret(typed.length)) ?? null;
        return before === null || before.endsWith(typed);
      },
      30,
      SHOWS_WITHIN_MS,
    );
    return before !== null && !(before as string).endsWith(typed);
  };

  return (typed: string): boolean | Promise<boolean> => {
    if (composedKeys && inputMethod?.engine()) return composedKeys.isComposing();
    if (layout.getActiveInputLanguageCategory() !== 'cjk') return false;
    if (platform === 'linux') return isMissing(typed);
    return /\p{L}/u.test(typed) && layout.activeImeIsAlphanumeric() === false;
  };
};
