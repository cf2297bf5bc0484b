/** What the lesson teaches at the moment: the word, its prefix, and which of the two parts is open. */
import type { UserAccount } from '#renderer/foundation/account.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { activeLocale } from '#renderer/foundation/translation.tsx';
import { normalizeActivationMode } from '#shared/activationModes.ts';
import type { ActivationMode, KeyComboAdvice } from '#shared/records.ts';
import { codePoints } from '#shared/text.ts';
import { resolveDemoSpec } from '#shared/tutorial/demoCatalogue.ts';
import {
  attemptDistance,
  composeLiteral,
  type LessonTarget,
  lessonBeat,
  lessonLiteral,
  typedShape,
} from '#shared/tutorial/lessonRules.ts';
import type { Desk } from './desk.ts';
import type { TaughtDemo } from './lessonState.ts';

export interface Topic {
  account(): UserAccount | undefined;
  mode(): ActivationMode;
  isInline(): boolean;
  spec(): TaughtDemo;
  prefix(): string;
  /** The whole trigger, with its prefix. */
  literal(): string;
  target(): LessonTarget;
  /** How the prefix is typed, where that has to be told: a Latin keyboard has the sign engraved on its key. */
  combo(): KeyComboAdvice | null;
  /** What telemetry may know of the attempt; never what was typed. */
  tryDiagnostics(): Record<string, unknown>;
}

/** A snippet's own prefix comes first: that is what goes on working. */
export const prefixOf = (spec: TaughtDemo, taught: string | null): string => spec.prefix || taught || '';

const oneLine = (text: string) => text.replace(/[\r\n]/g, '').trim();
export const isSameText = (one: string, other: string): boolean => oneLine(one) === oneLine(other);

export const createTopic = (desk: Desk): Topic => {
  const { store, lesson, keyboard } = desk;

  const account = () => store.getState().usersReducer.user;
  const mode = () => lesson.get().mode ?? normalizeActivationMode(account()?.triggersState?.activationMode);
  const isInline = () => mode() === 'inline';
  const spec = (): TaughtDemo => {
    const { starter, category, cjkLanguage } = lesson.get();
    return starter ?? resolveDemoSpec(category, cjkLanguage ?? activeLocale(store.getState()));
  };
  const prefix = () =>
    lesson.get().prefix ?? prefixOf(spec(), resourceSyncService.getTeachPrefix(account()?.id));
  const literal = () => composeLiteral({ key: spec().key }, prefix(), isInline());
  const target = (): LessonTarget => {
    const { symbolStepOpen, keyboardCannotType, parts } = lesson.get();
    const full = literal();
    const beat = lessonBeat({
      inline: isInline(),
      literal: full,
      symbolOpen: symbolStepOpen,
      cannotType: keyboardCannotType,
      // Whoever typed the whole trigger at once needs no second part.
      expanded: parts[0].expanded && !parts[0].bare,
    });
    return { beat, full, literal: lessonLiteral(full, beat) };
  };

  return {
    account,
    mode,
    isInline,
    spec,
    prefix,
    literal,
    target,
    combo() {
      const { combo, isLatin } = keyboard();
      return combo?.modifier === 'relocated' && isLatin === true ? null : combo;
    },
    tryDiagnostics() {
      const { typedEvents, maxLen, maxPrefix, nearMiss } = desk.visit.stats;
      const { lastAttempt } = desk.visit;
      const { beat, literal: wanted } = target();
      const { prefix: inLibrary, prefixSource, layoutId } = keyboard();
      const taught = isInline() ? prefix() : '';
      return {
        try_typedEvents: typedEvents,
        try_maxLen: maxLen,
        try_maxPrefix: maxPrefix,
        try_nearMiss: nearMiss,
        try_beat: beat,
        try_triggerLen: codePoints(wanted).length,
        try_taughtPrefix: taught,
        try_libraryPrefix: inLibrary ?? '',
        try_lessonMatchesLibrary: !isInline() || !inLibrary || taught === inLibrary,
        try_prefixSource: prefixSource ?? null,
        try_layoutId: layoutId ?? null,
        try_lastShape: typedShape(lastAttempt),
        try_lastDistance: lastAttempt ? attemptDistance(lastAttempt, wanted) : null,
      };
    },
  };
};
