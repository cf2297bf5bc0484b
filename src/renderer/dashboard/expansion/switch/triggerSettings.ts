/** The account's trigger settings: how absent ones read, and how a window saves some of them. */

import { updateUserProperty } from '#renderer/foundation/actions/authActions.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { normalizeActivationMode, normalizeInlineExpansionStyle } from '#shared/activationModes.ts';
import type { Id, TriggersState } from '#shared/records.ts';

/** Only the user's own "no" switches these off: an account that has never chosen has them on. */
const ON_UNLESS_FALSE = [
  'resourceTrigger',
  'previewResourceTrigger',
  'aiEnhanceTrigger',
  'aiSpeechTrigger',
  'offReminder',
  'elevatedWarning',
] as const;

export const readTriggerSettings = (stored: TriggersState = {}) => ({
  ...(Object.fromEntries(ON_UNLESS_FALSE.map((name) => [name, stored[name] !== false])) as Record<
    (typeof ON_UNLESS_FALSE)[number],
    boolean
  >),
  activationMode: normalizeActivationMode(stored.activationMode),
  inlineExpansionStyle: normalizeInlineExpansionStyle(stored.inlineExpansionStyle),
  inlineExpandOnPunctuation: stored.inlineExpandOnPunctuation === true,
});

/** Answers the settings as the server has merged them; null when they weren't saved. */
export const saveTriggerSettings =
  (userId: Id, changes: TriggersState): AppThunk<Promise<TriggersState | null>> =>
  async (dispatch) => {
    const reply = await dispatch(updateUserProperty(userId, { triggersState: changes }));
    return reply?.status === 200 ? (reply.data.data.triggersState ?? {}) : null;
  };
