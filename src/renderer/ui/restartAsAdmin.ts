import type { RequestAnswer } from '#shared/messages.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { ask } from '../foundation/bridge.ts';

export type ElevatedRestartOutcome = RequestAnswer<'restartAsAdmin'>;

/** On Windows, a program without administrator rights can't type into one that has them. */
export const restartAsAdmin = async (): Promise<ElevatedRestartOutcome> => {
  const outcome = await ask('restartAsAdmin');
  return typeof outcome?.ok === 'boolean' ? outcome : { ok: false, reason: 'error' };
};

/** The text for a restart that did not happen. */
export const restartOutcomeKey = (outcome: ElevatedRestartOutcome): TextKey | null => {
  if (outcome.ok) return null;
  return outcome.reason === 'declined' ? 'common.restartAsAdminDeclined' : 'common.restartAsAdminFailed';
};
