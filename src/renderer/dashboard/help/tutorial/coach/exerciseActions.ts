/** What the buttons around the practice field do. */

import { trackWithMatcherDiagnostics } from '#renderer/dashboard/expansion/health/trackWithMatcherDiagnostics.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { codePoints } from '#shared/text.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { Desk } from './desk.ts';
import type { StuckHints } from './hints.ts';
import { NO_HINTS, type SkipKind } from './lessonState.ts';
import type { Outcomes } from './outcomes.ts';
import type { Topic } from './topic.ts';

const KEY_MS = 95;
const EXPAND_MS = 450;

interface Parts {
  desk: Desk;
  topic: Topic;
  outcomes: Outcomes;
  stuck: StuckHints;
  nextStep(): void;
  /** Ends the tutorial unfinished. */
  leaveTutorial(): void;
}

export const createExerciseActions = ({ desk, topic, outcomes, stuck, nextStep, leaveTutorial }: Parts) => {
  const { lesson, field } = desk;
  const typing = timerBag();

  const stopInserting = () => {
    typing.stopAll();
    if (lesson.get().isInserting) lesson.set({ isInserting: false });
  };

  const insertDemoForMe = (source = 'button') => {
    stopInserting();
    outcomes.startAttempt();
    lesson.set({ isInserting: true });
    const { beat, literal } = topic.target();
    track('tutorial_demo_inserted', { mode: topic.mode(), cat: lesson.get().category, source, beat });
    const characters = codePoints(literal);
    characters.forEach((_, index) => {
      const shown = characters.slice(0, index + 1).join('');
      typing.after(`key${index}`, (index + 1) * KEY_MS, () => field.write(shown));
    });
    typing.after('expand', characters.length * KEY_MS + EXPAND_MS, () => {
      if (beat === 1) {
        outcomes.forgiveBareWord();
        // One press brings the whole message.
        insertDemoForMe(source);
        return;
      }
      const { value } = topic.spec();
      field.write(value);
      desk.visit.baseline = value.trim().length;
      lesson.set({ hints: NO_HINTS, everExpanded: true, isInserting: false });
      lesson.changePart({ expanded: true, insertedByApp: true, text: value });
    });
  };

  const setFilm = (filmOpen: boolean, skipConfirm: SkipKind | null = null) => {
    lesson.set({ filmOpen, skipConfirm });
    stuck.restartIdle();
  };

  return {
    insertDemoForMe,
    stopInserting,

    /** Before anything has expanded, the first press shows what would be missed. */
    requestSkip(kind: SkipKind, needsExpansionConfirm: boolean) {
      const { skipConfirm } = lesson.get();
      if (needsExpansionConfirm && skipConfirm !== kind) {
        track('tutorial_skip_clicked', { kind, outcome: 'show_me_how' });
        track('tutorial_expansion_skip_prompted', { mode: topic.mode(), kind });
        setFilm(true, kind);
        return;
      }
      stopInserting();
      if (skipConfirm) {
        void trackWithMatcherDiagnostics('tutorial_expansion_skipped_anyway', {
          mode: topic.mode(),
          kind,
          ...topic.tryDiagnostics(),
        });
      }
      track(skipConfirm ? 'tutorial_skip_anyway_clicked' : 'tutorial_skip_clicked', {
        kind,
        outcome: kind === 'step' ? 'next_step' : 'exit_tutorial',
      });
      setFilm(false);
      if (kind === 'step') nextStep();
      else leaveTutorial();
    },
    keepTrying() {
      track('tutorial_keep_trying_clicked');
      setFilm(false);
      if (!lesson.part().expanded) outcomes.startAttempt();
    },
    showFilm(open: boolean) {
      setFilm(open);
      if (!open && !lesson.part().expanded) outcomes.startAttempt();
    },
    retryLessonPart() {
      stopInserting();
      outcomes.retryPart();
      track('tutorial_exercise_retried');
    },
    skipBareWordPart() {
      track('tutorial_bare_word_skipped', { mode: topic.mode() });
      outcomes.openSymbolStep();
    },
  };
};
