/** Which hint helps somebody who is stuck with the trigger, and how its keys are named. */
import type { KeyComboAdvice } from '../records.ts';
import { codePoints } from '../text.ts';
import type { Translate } from '../translate.ts';
import type { TextIn, TextKey } from '../translationTable.ts';
import { hasPrefix } from './lessonRules.ts';

const text = (name: TextIn<'tutorialModal.activateResource'>): TextKey =>
  `tutorialModal.activateResource.${name}`;

export interface AttemptStats {
  /** Changes that made the text longer. */
  typedEvents: number;
  maxLen: number;
  /** The longest beginning of the trigger that was typed. */
  maxPrefix: number;
  nearMiss: number;
}

export const freshStats = (): AttemptStats => ({ typedEvents: 0, maxLen: 0, maxPrefix: 0, nearMiss: 0 });

export type StuckCause =
  | 'trie_empty'
  | 'prefix_modifier'
  | 'first_char'
  | 'timeout'
  | 'idle'
  | 'mac_secure_input'
  | 'mac_input_monitoring';

export type MacBlock = 'secureInput' | 'inputMonitoring' | null;

export const wrongSymbolHintKey = ({
  shifted,
  hasCombo,
}: {
  shifted: boolean;
  hasCombo: boolean;
}): TextKey => {
  if (shifted) return text('prefixWrongSymbolShift');
  return text(hasCombo ? 'prefixNearMiss' : 'prefixNearMissNoCombo');
};

export const stuckCauseFor = (
  { typedEvents, maxPrefix }: AttemptStats,
  {
    trieEmpty,
    prefixCombo,
    prefixModifierDue,
  }: { trieEmpty: boolean; prefixCombo: KeyComboAdvice | null; prefixModifierDue: boolean },
): StuckCause => {
  if (trieEmpty) return 'trie_empty';
  if (typedEvents === 0 || maxPrefix > 0) return 'timeout';
  return prefixCombo && prefixModifierDue ? 'prefix_modifier' : 'first_char';
};

interface Stuck {
  cause?: StuckCause | null;
  hasCombo?: boolean;
  hookBlocked?: boolean;
  macBlock?: MacBlock;
  realWorld?: boolean;
}

export const stuckHintKey = ({ cause, hasCombo, hookBlocked, macBlock, realWorld }: Stuck): TextKey => {
  if (!realWorld && cause === 'trie_empty') return text('stuckHintTrieEmpty');
  if (hookBlocked) return text('stuckHintKeyboardBlockedWindows');
  if (macBlock === 'secureInput') return text('stuckHintMacSecureInput');
  if (macBlock === 'inputMonitoring') return text('stuckHintMacInputMonitoring');
  if (realWorld) return text('stuckHintRealWorldSlow');
  if (cause === 'prefix_modifier' && hasCombo) return text('stuckHintPrefixModifier');
  return text(cause === 'first_char' ? 'stuckHintFirstChar' : 'stuckHintStillNothing');
};

export const shouldShowComboHint = (
  combo: KeyComboAdvice | null | undefined,
  literal: string,
): combo is KeyComboAdvice =>
  Boolean(combo?.modifier) &&
  codePoints(combo?.base ?? '').length === 1 &&
  !/[\s\p{C}\p{M}]/u.test(combo?.base ?? '') &&
  hasPrefix(literal);

const modifierName = ({ modifier }: KeyComboAdvice, altGrOnMac: string, isMac: boolean): string => {
  if (modifier === 'shift') return 'Shift';
  return isMac ? altGrOnMac : 'AltGr';
};

export const formatPrefixCombo = (
  combo: KeyComboAdvice | null | undefined,
  { isMac, t }: { isMac: boolean; t: Translate },
): string => {
  if (!combo) return '';
  if (combo.modifier === 'relocated') return t(text('comboRelocatedKey'), { key: combo.base });
  return `${modifierName(combo, 'Option (⌥)', isMac)} + ${combo.base}`;
};

export const prefixComboKeys = (
  combo: KeyComboAdvice | null | undefined,
  { isMac }: { isMac: boolean },
): string[] => {
  if (!combo) return [];
  return combo.modifier === 'relocated' ? [combo.base] : [modifierName(combo, 'Option ⌥', isMac), combo.base];
};

/** The hint as a sentence of its own, with its places for key caps. */
export const triggerKeyHintCaps = (
  combo: KeyComboAdvice,
  { isMac, t }: { isMac: boolean; t: Translate },
): { text: string; caps: Record<string, string> } => {
  const keys = prefixComboKeys(combo, { isMac });
  const places =
    combo.modifier === 'relocated'
      ? t(text('comboRelocatedKey'))
      : keys.map((_, at) => `{{key${at}}}`).join(' + ');
  return {
    text: t(text('prefixKeyCombo')).replace('{{combo}}', () => places),
    caps: {
      symbol: combo.symbol,
      key: combo.base,
      ...Object.fromEntries(keys.map((key, at) => [`key${at}`, key])),
    },
  };
};
