/** What stands under the practice field: one sentence, the most helpful that is true. */

import { codePoints } from '#shared/text.ts';
import type { Translate } from '#shared/translate.ts';
import type { TextIn, TextKey } from '#shared/translationTable.ts';
import { formatPrefixCombo, stuckHintKey, wrongSymbolHintKey } from '#shared/tutorial/coachHints.ts';
import { layoutSwitchKeysFor } from '#shared/tutorial/keyboardSteering.ts';
import { type LessonTarget, lessonLiteral, withoutFirst } from '#shared/tutorial/lessonRules.ts';
import type { LessonPart, LessonState, TaughtDemo } from './lessonState.ts';

export interface Caption {
  /** The sentence, with places for key caps. */
  text: string;
  caps: Readonly<Record<string, string>>;
  tone: 'plain' | 'warning' | 'saved';
}

interface Scene {
  lesson: LessonState;
  part: LessonPart;
  target: LessonTarget;
  spec: TaughtDemo;
  isInline: boolean;
  /** The length of the field's text without the blanks around it. */
  fieldLength: number;
  platform: string;
  /** The session keeps the keys to itself until the user allows it. */
  needsWaylandAccess: boolean;
  macAccessRefused: boolean;
  /** The account's hotkey as the keys of this system are labelled. */
  hotkey: string;
  t: Translate;
}

/** A longer text in the field is no attempt any more. */
const ATTEMPT_LENGTH = 15;

/** Somebody has tried and nothing came: then there is more to offer than words. */
export const isStuck = ({ hints }: LessonState, fieldLength: number): boolean =>
  hints.stuck !== null && fieldLength < ATTEMPT_LENGTH;

export const captionOf = (scene: Scene): Caption => {
  const { lesson, part, target, spec, isInline, fieldLength, platform, t } = scene;
  const { hints } = lesson;
  const isMac = platform === 'darwin';
  const { full, literal, beat } = target;
  const [symbol = ''] = codePoints(full);
  const word = withoutFirst(full);
  const combo = formatPrefixCombo(hints.combo, { isMac, t });
  const say = (
    name: TextIn<'tutorialModal.activateResource'>,
    caps: Caption['caps'] = {},
    tone: Caption['tone'] = 'plain',
    values = {},
  ): Caption => {
    const key: TextKey = `tutorialModal.activateResource.${name}`;
    return { text: t(key, values), caps, tone };
  };

  if (part.expanded) {
    if (part.insertedByApp) return say('insertedByApp', { trigger: full });
    if (lesson.symbolStepOpen) return say('contrastTitle');
    const typed = part.bare ? lessonLiteral(full, 1) : full;
    const n = codePoints(spec.value).length - codePoints(typed).length;
    return n > 0 ? say('savedShort', {}, 'saved', { n }) : say('contrastTitle');
  }

  const stuckText = (): Caption | null => {
    if (!isStuck(lesson, fieldLength)) return null;
    // A Mac's function keys turn the sound down, unless fn is held too.
    if (!isInline && isMac && !hints.macBlock && /^F\d+$/.test(scene.hotkey))
      return say('macFnHint', { hotkey: scene.hotkey });
    const key = stuckHintKey({
      cause: hints.stuck,
      hasCombo: combo !== '',
      hookBlocked: hints.hookBlocked,
      macBlock: hints.macBlock,
    });
    return { text: t(key, { combo }), caps: { trigger: literal, symbol }, tone: 'plain' };
  };
  const isBlocking = hints.stuck === 'trie_empty' || hints.hookBlocked || hints.macBlock !== null;

  const coaching = (): Caption | null => {
    if (isInline) {
      if (hints.bareExpanded && beat === 2) return say('bareExpandedInSymbolStep', { word, symbol });
      if (hints.nearMiss) {
        return combo
          ? say('prefixNearMiss', { symbol, key: word }, 'warning', { combo })
          : say('prefixNearMissNoCombo', { symbol, key: word }, 'warning');
      }
      if (hints.wrongSymbol) {
        const { typed, shifted } = hints.wrongSymbol;
        const text = t(wrongSymbolHintKey({ shifted, hasCombo: combo !== '' }), combo ? { combo } : {});
        return { text, caps: { typed, symbol, key: word }, tone: 'warning' };
      }
      if (hints.retype) return say('retypeInOneGo', { trigger: literal, symbol }, 'warning');
    }
    return hints.wrongWord ? say('stuckHintFirstChar', { trigger: literal }, 'warning') : null;
  };

  const stuck = stuckText();
  if (stuck && isBlocking) return stuck;
  const coached = coaching() ?? stuck;
  if (coached) return coached;
  if (hints.idle) return say('exercise.idleHint');
  if (scene.macAccessRefused) return say('macPermissionOff', {}, 'warning');
  if (scene.needsWaylandAccess) return say('waylandAccessExampleNeedsIt', {}, 'warning');
  if (lesson.isPreparing && fieldLength > 0) return say('preparingSnippets');
  if (spec.otherLayout) {
    const keys = layoutSwitchKeysFor(platform).join('+');
    return say('switchKeyboardLine', { trigger: literal, combo: keys });
  }
  return beat === 2 ? say('symbolWhy', { symbol }) : say('exercise.resultHint');
};
