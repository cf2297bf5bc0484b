import type { Service } from './service.ts';

/** For figures and times of use: a full disk must not keep anybody from reading their snippets. */
export const noteIfPossible = ({ db, log }: Service, note: () => void): void => {
  try {
    db.note(note);
  } catch (error) {
    log(`A note was not kept: ${error instanceof Error ? error.message : String(error)}`);
  }
};
