/** Which suggestions the user wants: kept with the account, and in the windows' common storage for the next start. */

import type { UserAccount } from '#renderer/foundation/account.ts';
import { updateUserProperty } from '#renderer/foundation/actions/authActions.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { AppDispatch } from '#renderer/foundation/store.ts';
import type { SuggestFlags } from '#shared/records.ts';
import { DEFAULT_TUNING, normalizeTuning } from '#shared/suggest/suggestTuning.ts';
import { wholeTriggerSettings } from '../switch/triggerSettings.ts';

export const SUGGEST_FLAGS_LS_KEY = 'zqSuggestFlags';

export const DEFAULT_SUGGEST_FLAGS: Readonly<SuggestFlags> = {
  suggestions: true,
  recall: true,
  phraseDiscovery: true,
  tuning: DEFAULT_TUNING,
};

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const normalizeSuggestFlags = (value: unknown): SuggestFlags => {
  const flags = isRecord(value) ? value : {};
  return {
    suggestions: flags.suggestions !== false,
    recall: flags.recall !== false,
    phraseDiscovery: flags.phraseDiscovery !== false,
    tuning: normalizeTuning(flags.tuning),
  };
};

export const cacheSuggestFlags = (flags: unknown): void => {
  try {
    localStorage.setItem(SUGGEST_FLAGS_LS_KEY, JSON.stringify(normalizeSuggestFlags(flags)));
  } catch {
    // The account has them too.
  }
};

/** What was switched while the account could not be told, by the tray for example. */
const UNSAVED_KEY = 'zqSuggestUnsaved';

export const unsavedFlags = (userId: unknown): Partial<SuggestFlags> | null => {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(UNSAVED_KEY) ?? 'null');
    return isRecord(kept) && kept.userId === String(userId) && isRecord(kept.flags) ? kept.flags : null;
  } catch {
    return null;
  }
};

export const keepUnsavedFlags = (userId: unknown, change: Partial<SuggestFlags>): void => {
  if (!userId) return;
  const before = unsavedFlags(userId);
  localStorage.setItem(
    UNSAVED_KEY,
    JSON.stringify({ userId: String(userId), flags: { ...before, ...change } }),
  );
};

const storedFlags = (account: UserAccount | undefined): Record<string, unknown> | null => {
  const own = account?.triggersState?.suggestFlags;
  const unsaved = account && unsavedFlags(account.id);
  if (isRecord(own) || unsaved) return { ...(own as object), ...unsaved };
  try {
    const cached: unknown = JSON.parse(localStorage.getItem(SUGGEST_FLAGS_LS_KEY) ?? 'null');
    return isRecord(cached) ? cached : null;
  } catch {
    return null;
  }
};

export const hasStoredSuggestFlags = (account: UserAccount | undefined): boolean =>
  storedFlags(account) !== null;

export const readSuggestFlags = (account: UserAccount | undefined): SuggestFlags =>
  normalizeSuggestFlags(storedFlags(account) ?? DEFAULT_SUGGEST_FLAGS);

/** What holds on this computer. The account may lag behind: the server was away when something was changed. */
let applied: SuggestFlags | null = null;

/** The main process follows the account that was just read. */
export const applyAccountFlags = (account: UserAccount | undefined): Promise<unknown> => {
  applied = readSuggestFlags(account);
  return ask('applySuggestConfig', applied);
};

/** Quietly: whoever has paused the suggestions keeps them paused. */
export const pushSuggestFlagsToMain = (flags: unknown, extra: object = {}, { quiet = false } = {}): void => {
  const { suggestions, ...others } = { ...normalizeSuggestFlags(flags), ...extra };
  void ask('applySuggestConfig', quiet && suggestions ? others : { suggestions, ...others });
};

/** Answers the server's reply; null when there is none. */
export const persistSuggestFlags = async (
  dispatch: AppDispatch | undefined,
  account: UserAccount | undefined,
  given: unknown,
) => {
  const suggestFlags = normalizeSuggestFlags(given);
  applied = suggestFlags;
  cacheSuggestFlags(suggestFlags);
  pushSuggestFlagsToMain(suggestFlags);
  if (!dispatch || account?.id === undefined) return null;
  const triggersState = wholeTriggerSettings(account.triggersState, { suggestFlags });
  const reply = await dispatch(updateUserProperty(account.id, { triggersState })).catch(() => undefined);
  if (reply) localStorage.removeItem(UNSAVED_KEY);
  else keepUnsavedFlags(account.id, suggestFlags);
  return reply ?? null;
};

/** Leaves everything else as it holds now. */
export const changeSuggestFlags = (
  dispatch: AppDispatch,
  account: UserAccount | undefined,
  change: Partial<SuggestFlags>,
) => persistSuggestFlags(dispatch, account, { ...(applied ?? readSuggestFlags(account)), ...change });
