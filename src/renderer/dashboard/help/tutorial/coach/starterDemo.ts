/** The lesson teaches a snippet that the user has, where there is one: it goes on working afterwards. */

import type { UserAccount } from '#renderer/foundation/account.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import type { InputLanguageCategory } from '#shared/records.ts';
import { IME_COMPOSED_CATS } from '#shared/tutorial/keyboardSteering.ts';
import type { TaughtDemo } from './lessonState.ts';

/** Only a plain "no" counts: what can't be told is tried. */
export const anyDemoCharUntypeable = async (word: string): Promise<boolean> => {
  for (const char of new Set(word)) if ((await ask('checkCanTypeChar', char)) === false) return true;
  return false;
};

export const anyLayoutCanTypeWord = async (word: string): Promise<boolean> =>
  word !== '' && (await ask('checkCanTypeWordOnAnyLayout', word)) === true;

export const findStarterDemo = async (
  account: UserAccount | undefined,
  category: InputLanguageCategory | null,
): Promise<TaughtDemo | null> => {
  const starterKey = account?.triggersState?.starterHelloKey;
  if (!account?.id || typeof starterKey !== 'string' || !starterKey) return null;
  const rows = (await resourceSyncService.ownedRows(account.id)).filter(
    ({ key, value }) => key === starterKey && typeof value === 'string' && value.trim() !== '',
  );
  const row = rows.find(({ prefix }) => prefix?.trim()) ?? rows[0];
  if (!row?.key || !row.value) return null;
  const { key } = row;

  const isUntypeable = !IME_COMPOSED_CATS.includes(category) && (await anyDemoCharUntypeable(key));
  const otherLayout = isUntypeable && (await anyLayoutCanTypeWord(key));
  if (isUntypeable && !otherLayout) return null;
  // The lesson compares, films and inserts text, not markup.
  const value = await ask('htmlToPlainTextForPage', row.value, row.value);
  // On a keyboard without it another one is taught.
  const isPrefixTypeable = !row.prefix || otherLayout || !(await anyDemoCharUntypeable(row.prefix));
  const prefix = isPrefixTypeable ? row.prefix || null : null;
  return { key, value, prefix, isOwn: isPrefixTypeable, ...(otherLayout && { otherLayout }) };
};
