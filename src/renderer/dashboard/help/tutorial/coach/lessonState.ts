/** What the first lesson shows at a moment. The controllers write it, the screens only draw it. */
import type { ActivationMode, InputLanguageCategory, KeyComboAdvice } from '#shared/records.ts';
import type { MacBlock, StuckCause } from '#shared/tutorial/coachHints.ts';
import type { DemoSpec } from '#shared/tutorial/demoCatalogue.ts';

/** A word of the catalogue, or a snippet of the user's own. */
export interface TaughtDemo extends DemoSpec {
  prefix?: string | null;
  /** Typed as the lesson teaches it, it expands without the lesson too. Absent for a word of the catalogue. */
  isOwn?: boolean;
  /** Only another of the user's keyboard layouts can type it. */
  otherLayout?: boolean;
}

/** The first part teaches the word, the second the same with its prefix. */
export interface LessonPart {
  expanded: boolean;
  /** The word alone expanded, or was typed and nothing came of it. */
  bare: boolean;
  insertedByApp: boolean;
  /** What the field held when it was left. */
  text: string | null;
}

export interface Hints {
  stuck: StuckCause | null;
  idle: boolean;
  nearMiss: boolean;
  wrongSymbol: { typed: string; symbol: string; shifted: boolean } | null;
  combo: KeyComboAdvice | null;
  retype: boolean;
  wrongWord: boolean;
  hookBlocked: boolean;
  macBlock: MacBlock;
  /** The word expanded where its prefix was wanted too. */
  bareExpanded: boolean;
}

export interface RealWorld {
  done: boolean;
  openFailed: boolean;
  isOpening: boolean;
  inOurWindow: boolean;
  bareTyped: boolean;
  stuck: boolean;
}

export type SkipKind = 'step' | 'tutorial';

export interface LessonState {
  symbolStepOpen: boolean;
  parts: readonly [LessonPart, LessonPart];
  hints: Hints;
  starter: TaughtDemo | null;
  /** The keyboard that the lesson was made for. */
  category: InputLanguageCategory | null;
  cjkLanguage: string | null;
  /** How the lesson expands; null until that is applied. */
  mode: ActivationMode | null;
  /** What is typed before the word; null until it is known. */
  prefix: string | null;
  keyboardCannotType: boolean;
  /** The program gets ready: nothing would expand yet. */
  isPreparing: boolean;
  /** The program types for the user. */
  isInserting: boolean;
  /** The film in the field's place, and which skip has brought it. */
  filmOpen: boolean;
  skipConfirm: SkipKind | null;
  /** An invitation is a mail: without a mail server nobody can be referred. */
  canRefer: boolean;
  /** Anything has expanded since the tutorial opened. */
  everExpanded: boolean;
  realWorld: RealWorld;
}

export const FRESH_PART: LessonPart = { expanded: false, bare: false, insertedByApp: false, text: null };

export const NO_HINTS: Hints = {
  stuck: null,
  idle: false,
  nearMiss: false,
  wrongSymbol: null,
  combo: null,
  retype: false,
  wrongWord: false,
  hookBlocked: false,
  macBlock: null,
  bareExpanded: false,
};

export const FRESH_REAL_WORLD: RealWorld = {
  done: false,
  openFailed: false,
  isOpening: false,
  inOurWindow: false,
  bareTyped: false,
  stuck: false,
};

export const FRESH_LESSON: LessonState = {
  symbolStepOpen: false,
  parts: [FRESH_PART, FRESH_PART],
  hints: NO_HINTS,
  starter: null,
  category: null,
  cjkLanguage: null,
  mode: null,
  prefix: null,
  keyboardCannotType: false,
  isPreparing: false,
  isInserting: false,
  filmOpen: false,
  skipConfirm: null,
  canRefer: false,
  everExpanded: false,
  realWorld: FRESH_REAL_WORLD,
};

export interface LessonStore {
  get(): LessonState;
  set(change: Partial<LessonState>): void;
  hint(change: Partial<Hints>): void;
  /** Changes the part that is open. */
  changePart(change: Partial<LessonPart>): void;
  part(): LessonPart;
  subscribe(listener: () => void): () => void;
}

export const createLessonStore = (): LessonStore => {
  let state = FRESH_LESSON;
  const listeners = new Set<() => void>();
  const set = (change: Partial<LessonState>) => {
    state = { ...state, ...change };
    for (const listener of [...listeners]) listener();
  };
  const part = () => state.parts[state.symbolStepOpen ? 1 : 0];
  return {
    get: () => state,
    set,
    hint: (change) => set({ hints: { ...state.hints, ...change } }),
    changePart(change) {
      const changed = { ...part(), ...change };
      const [first, second] = state.parts;
      set({ parts: state.symbolStepOpen ? [first, changed] : [changed, second] });
    },
    part,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
};
