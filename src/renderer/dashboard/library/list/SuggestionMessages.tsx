import { useEffect, useRef, useState } from 'react';
import {
  applyAccountFlags,
  changeSuggestFlags,
  readSuggestFlags,
  unsavedFlags,
} from '#renderer/dashboard/expansion/triggers/suggestFlags.ts';
import { listen } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import type { PhraseCandidate } from '#shared/records.ts';
import { prefillFromPhrase } from '../snippet-form/prefillFromPhrase.ts';
import { openCreateSnippet } from '../snippet-form/snippetModals.ts';
import { announcePhraseChange } from '../snippet-form/usePhraseDigest.ts';

/** Tells the suggestions what is wanted, and hears what their popup asks. */
export const SuggestionMessages = () => {
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const dialogOpened = useShared((state) => state.modalReducer.opened);
  const [phrase, setPhrase] = useState<PhraseCandidate | null>(null);
  const account = useRef(user);
  account.current = user;

  const userId = user?.id;
  const wanted = userId === undefined ? null : JSON.stringify(readSuggestFlags(user));
  useEffect(() => {
    // Until the account's flags are there the main process reads nothing of what is typed.
    if (wanted) void applyAccountFlags(account.current).then(announcePhraseChange);
  }, [wanted]);

  useEffect(() => {
    if (unsavedFlags(userId)) void changeSuggestFlags(dispatch, account.current, {});
  }, [userId, dispatch]);

  useEffect(() => {
    const ends = [
      listen('SuggestFlagsNotice', (change) => void changeSuggestFlags(dispatch, account.current, change)),
      listen('PhraseSaveRequest', setPhrase),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [dispatch]);

  useEffect(() => {
    // Somebody may be writing in another form: it comes first.
    if (!phrase || dialogOpened) return;
    setPhrase(null);
    dispatch(openCreateSnippet({ prefill: prefillFromPhrase(phrase) }));
  }, [phrase, dialogOpened, dispatch]);

  return null;
};
