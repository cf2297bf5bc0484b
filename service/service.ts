import type { EventStreams } from './events/eventStreams.ts';
import type { Database } from './openDatabase.ts';
import type { Outside } from './outside/readOutside.ts';

/** What every handler works with. */
export interface Service {
  db: Database;
  events: EventStreams;
  /** Model, recogniser, mail and Google, as far as they are set up. */
  outside: Outside;
  /** How other computers reach it, by a proxy: such as "https://snippets.example.org". */
  publicUrl: string | undefined;
  /** Signs access tokens. */
  secret: Uint8Array;
  accessTokenSeconds: number;
  /** Whether runs of AI features cost credits. Whoever set up their own endpoints pays for those directly. */
  charges: boolean;
  passwordCost: number;
  /** Milliseconds since the epoch. */
  now(): number;
  /**
   * As `now`, but never back: programs ask for "all that changed since" the last stamp they were told,
   * so a computer clock that is set back must not hide a change.
   */
  stamp(): number;
  log(line: string): void;
}

/** A stored or sent time: ISO 8601 in UTC with milliseconds. */
export const timeText = (ms: number): string => new Date(ms).toISOString();
