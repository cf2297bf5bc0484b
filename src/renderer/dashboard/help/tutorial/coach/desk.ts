/** What the controllers of the first lesson share. */
import type { WindowStore } from '#renderer/foundation/store.ts';
import type { ExpansionReadinessSnapshot } from '#shared/records.ts';
import type { TimerBag } from '#shared/timerBag.ts';
import { type AttemptStats, freshStats } from '#shared/tutorial/coachHints.ts';
import type { Beat } from '#shared/tutorial/lessonRules.ts';
import type { LessonStore } from './lessonState.ts';
import type { PracticeField } from './practiceField.ts';

/** What happened in the practice field since the step was entered. */
export interface Visit {
  /** The trimmed text's length after the change before. */
  baseline: number;
  lastAttempt: string;
  /** An input method holds the text: writing into the field would cut it off. */
  composing: boolean;
  editedInPlace: boolean;
  /** A text that an expansion has put there, until the user types over it. */
  fill: string | null;
  /** A text of the length of a snippet has come, and its report has not. */
  awaitsReport: boolean;
  lastFire: { bare: boolean; at: number } | null;
  countedCharacters: number;
  hookProbes: number;
  hookProbing: boolean;
  hookJudged: boolean;
  swallowProbed: boolean;
  stats: AttemptStats;
  nearMissReported: boolean;
  coachedBeats: Set<Beat>;
  stuckReported: boolean;
}

export const newVisit = (): Visit => ({
  baseline: 0,
  lastAttempt: '',
  composing: false,
  editedInPlace: false,
  fill: null,
  awaitsReport: false,
  lastFire: null,
  countedCharacters: 0,
  hookProbes: 0,
  hookProbing: false,
  hookJudged: false,
  swallowProbed: false,
  stats: freshStats(),
  nearMissReported: false,
  coachedBeats: new Set(),
  stuckReported: false,
});

export interface Desk {
  store: WindowStore;
  lesson: LessonStore;
  field: PracticeField;
  /** The timers of the visit; leaving the step stops them. */
  timers: TimerBag;
  keyboard(): ExpansionReadinessSnapshot;
  platform: string;
  visit: Visit;
  /** Reports of the main process carry the number of the attempt that they belong to. */
  attempt: number;
}
