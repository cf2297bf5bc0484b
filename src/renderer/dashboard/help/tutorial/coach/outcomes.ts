/** The ways in which a part of the lesson ends, and what begins then. */
import { ask } from '#renderer/foundation/bridge.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { type Desk, newVisit } from './desk.ts';
import { FRESH_PART, NO_HINTS } from './lessonState.ts';
import type { Topic } from './topic.ts';

/** Timers that wait for something to come of an attempt. */
const ATTEMPT_TIMERS = ['bareWord', 'retype', 'swallow', 'wrongWord', 'stuck', 'lost'] as const;

export interface Outcomes {
  /** An empty field, and reports of what was before count for nothing. */
  startAttempt(): void;
  restartField(): void;
  triggerExpanded(details?: Record<string, unknown>): void;
  bareWordExpanded(): void;
  /** The word was typed and nothing came: that is no fault of the user. */
  forgiveBareWord(): void;
  openSymbolStep(): void;
  /** For whoever comes to the lesson, for the first time or again. */
  showPart(): void;
  backToFirstPart(): void;
  /** Starts the part once more, from the beginning. */
  retryPart(): void;
}

export const createOutcomes = (desk: Desk, topic: Topic): Outcomes => {
  const { lesson, field, timers } = desk;

  const stopWaiting = () => {
    for (const name of ATTEMPT_TIMERS) timers.stop(name);
  };
  const restartField = () => {
    field.write('');
    Object.assign(desk.visit, {
      baseline: 0,
      lastAttempt: '',
      editedInPlace: false,
      fill: null,
      awaitsReport: false,
    });
  };
  const startAttempt = () => {
    stopWaiting();
    desk.attempt += 1;
    void ask('recordDemoAttempt', { attempt: desk.attempt });
    restartField();
    lesson.set({ hints: NO_HINTS });
  };
  /** Where the message had come it stands again; else the part begins anew. */
  const showPart = () => {
    startAttempt();
    const { expanded, text } = lesson.part();
    if (expanded) field.write(text?.trim() ? text : topic.spec().value);
    field.focus();
  };
  const succeed = () => {
    stopWaiting();
    lesson.set({ hints: NO_HINTS, everExpanded: true });
  };
  const openSymbolStep = () => {
    lesson.changePart({ text: field.text() });
    lesson.set({ symbolStepOpen: true });
    startAttempt();
    const { stats } = newVisit();
    Object.assign(desk.visit, { stats, swallowProbed: false });
    field.focus();
  };

  return {
    startAttempt,
    restartField,
    triggerExpanded(details = {}) {
      const afterBareWord = lesson.get().parts[0].bare;
      lesson.changePart({ expanded: true, bare: false, insertedByApp: false });
      succeed();
      // The word alone has done its part: from now on it is only a word.
      void ask('toggleDemoBareTwin', { on: false });
      track('tutorial_demo_expanded', { mode: topic.mode(), ...details, afterBareWord });
    },
    bareWordExpanded() {
      lesson.changePart({ expanded: true, bare: true });
      succeed();
    },
    forgiveBareWord() {
      lesson.changePart({ bare: true });
      openSymbolStep();
    },
    openSymbolStep,
    showPart,
    backToFirstPart() {
      lesson.changePart({ text: field.text() });
      lesson.set({ symbolStepOpen: false });
      showPart();
    },
    retryPart() {
      lesson.changePart(FRESH_PART);
      startAttempt();
      field.focus();
    },
  };
};
