import { isInlineSteerableCategory } from '#shared/activationModes.ts';
import type { ExpansionReadinessSnapshot } from '#shared/records.ts';
import { resolveDemoSpec } from '#shared/tutorial/demoCatalogue.ts';
import type { Keyboard } from './ActivationModeSwitch.tsx';

const RIGHT_TO_LEFT = ['arabic', 'hebrew'];

/** What the screen needs to know of the active keyboard. */
export const keyboardOf = (
  {
    category,
    cjkLanguage,
    canType,
    prefix,
  }: Pick<ExpansionReadinessSnapshot, 'category' | 'cjkLanguage' | 'canType' | 'prefix'>,
  language = 'en',
): Keyboard => {
  return {
    inputMethod: cjkLanguage !== null,
    // A trigger without a sign still works, unless this keyboard has none of the account's.
    inlineUnavailable: !isInlineSteerableCategory(category) || canType === false,
    rightToLeft: category !== null && RIGHT_TO_LEFT.includes(category),
    prefix: prefix ?? '',
    demoWord: resolveDemoSpec(category, language).key,
  };
};
