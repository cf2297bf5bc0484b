import { getTriggerKeyboardWarning } from '#shared/snippet/triggerRules.ts';
import type { TextIn } from '#shared/translationTable.ts';
import type { UntypeableChar } from './useUntypeableKeyChar.ts';

/** What the keyboard can't type. */
export type Untypeable = Record<'key' | 'prefix', UntypeableChar | null>;

interface Warning {
  key: `manageResources.${TextIn<'manageResources'>}`;
  values?: { char: string };
}

const notTypeable = (found: UntypeableChar | null, text: TextIn<'manageResources'>): Warning[] =>
  found
    ? [
        {
          key: `manageResources.${found.elsewhere ? 'typeableOnOtherLayout' : text}`,
          values: { char: found.char },
        },
      ]
    : [];

/** Why a trigger that should expand as it is typed won't do so with the user's keyboard. */
export const keyboardWarnings = (key: string, untypeable: Untypeable): Warning[] => [
  ...(getTriggerKeyboardWarning(key) === 'cjk'
    ? [{ key: 'manageResources.triggerCjkWarning' } as const]
    : notTypeable(untypeable.key, 'triggerNotTypeable')),
  ...notTypeable(untypeable.prefix, 'prefixNotTypeable'),
];
