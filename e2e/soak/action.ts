import type { Place } from './activation.ts';
import type { Desk } from './startDesk.ts';

/** One thing that a user does in an empty field. All of it is decided beforehand: a seed brings the same day again. */
export interface Action {
  /** For the report of a fault. */
  what: string;
  place: Place;
  /** All that stands in the field afterwards. */
  expected: string;
  /** The wall clock's milliseconds from which on the program must know what this needs. */
  readyAt?: number;
  run(): Promise<unknown>;
}

/** Throws the dice and answers what to do. */
export type Kind = (desk: Desk) => Action;
