import type { Selection } from './selection.ts';

export type Pool = 'user' | 'company';
export type Tier = 'rapid' | 'balanced';

/** What is to be done with the marked text. */
export interface CommandRecord {
  command: string;
  name: string;
  accelerator: string;
  isImmediate: boolean;
  isEnhance: boolean;
}

export interface Answer {
  html: string;
  text: string;
}

interface RunCost {
  used: number | null;
  noChanges: boolean;
}

export type Phase = 'empty' | 'noSelection' | 'ready' | 'running' | 'answered' | 'failed';

/** All that the window shows. */
export interface CommandWindowState {
  phase: Phase;
  record: CommandRecord | null;
  selection: Selection | null;
  answer: Answer | null;
  cost: RunCost | null;
  /** The answer covers only the beginning of the marked text. */
  isPartial: boolean;
  /** Why the last run failed; may be empty. */
  error: string;
  /** Typed by the user, or put there by a quick action. */
  enhanceText: string;
  /** A run that the user started; from then on who pays is settled. */
  hasRun: boolean;
  pool: Pool;
  tier: Tier;
  /** Written behind a command that runs at once: meant for the document, where it follows whatever comes of that. */
  typedOn: string;
  /** What the command before has left: nobody has used it, and it would be gone. */
  leftOver: string;
}

export const emptyState: CommandWindowState = {
  phase: 'empty',
  record: null,
  selection: null,
  answer: null,
  cost: null,
  isPartial: false,
  error: '',
  enhanceText: '',
  hasRun: false,
  pool: 'user',
  tier: 'rapid',
  typedOn: '',
  leftOver: '',
};
