/** Which suggestions the user wants: kept with the account, and in the windows' common storage for the next start. */

import type { UserAccount } from '#renderer/foundation/account.ts';
import { updateUserProperty } from '#renderer/foundation/actions/authActions.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { AppDispatch } from '#renderer/foundation/store.ts';
import { changesBetween, isSame } from '#shared/changesBetween.ts';
import type { SuggestFlags } from '#shared/records.ts';
import { DEFAULT_TUNING, normalizeTuning, type SuggestTuning } from '#shared/suggest/suggestTuning.ts';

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

/** Of each setting only what was changed: another computer may change the others meanwhile. */
export type SuggestChange = Partial<Omit<SuggestFlags, 'tuning'>> & { tuning?: Partial<SuggestTuning> };

const merged = (flags: SuggestChange, { tuning, ...change }: SuggestChange): SuggestChange => ({
  ...flags,
  ...change,
  ...(tuning && { tuning: { ...flags.tuning, ...tuning } }),
});

/** What was switched while the account could not be told, by the tray for example. */
const UNSAVED_KEY = 'zqSuggestUnsaved';

export const unsavedFlags = (userId: unknown): SuggestChange | null => {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(UNSAVED_KEY) ?? 'null');
    return isRecord(kept) && kept.userId === String(userId) && isRecord(kept.flags) ? kept.flags : null;
  } catch {
    return null;
  }
};

export const keepUnsavedFlags = (userId: unknown, change: SuggestChange): void => {
  if (!userId) return;
  const flags = merged(unsavedFlags(userId) ?? {}, change);
  localStorage.setItem(UNSAVED_KEY, JSON.stringify({ userId: String(userId), flags }));
};

const storedFlags = (account: UserAccount | undefined): Record<string, unknown> | null => {
  const own = account?.triggersState?.suggestFlags;
  const unsaved = account && unsavedFlags(account.id);
  if (isRecord(own) || unsaved) return { ...merged((own ?? {}) as SuggestChange, unsaved ?? {}) };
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

/** Leaves everything else as it holds now, here and on the account. Answers the server's reply; null without one. */
export const changeSuggestFlags = async (
  dispatch: AppDispatch,
  account: UserAccount | undefined,
  { tuning, ...switches }: Partial<SuggestFlags>,
) => {
  const before = applied ?? readSuggestFlags(account);
  const change: SuggestChange = {
    ...switches,
    ...(tuning && { tuning: changesBetween(before.tuning, tuning) }),
  };
  applied = normalizeSuggestFlags(merged(before, change));
  cacheSuggestFlags(applied);
  pushSuggestFlagsToMain(applied);
  if (account?.id === undefined) return null;
  // Kept until the account has them, with those that it could not be told before.
  keepUnsavedFlags(account.id, change);
  const suggestFlags = unsavedFlags(account.id);
  const reply = await dispatch(updateUserProperty(account.id, { triggersState: { suggestFlags } })).catch(
    () => undefined,
  );
  // Meanwhile more may have been switched.
  if (reply && isSame(unsavedFlags(account.id), suggestFlags)) localStorage.removeItem(UNSAVED_KEY);
  return reply ?? null;
};
