import { type ReactNode, useRef, useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { editResource, getResourceData, restoreResource } from '#renderer/snippets/resourceActions.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { changesBetween } from '#shared/changesBetween.ts';
import { ConflictNotice } from './ConflictNotice.tsx';
import { bodyOf, draftOf, type SnippetDraft } from './snippetDraft.ts';

/** What a form knows of its snippet on the server. */
export interface KnownSnippet extends Pick<Snippet, 'id' | 'key' | 'createdAt'> {
  /** The version that it has read, and may replace. */
  updatedAt: string;
  /** What the snippet may have held then, as the form sends it. */
  held: readonly object[];
}

interface SnippetChanges {
  /** Answers the snippet as it was saved; "told" when the notice says why it wasn't. */
  save(draft: SnippetDraft, first: KnownSnippet): Promise<Snippet | 'told' | undefined>;
  notice: ReactNode;
}

/** Saves what was changed in a form; what others have saved meanwhile is shown, and not replaced unseen. */
export const useSnippetChanges = (): SnippetChanges => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const account = useShared((state) => state.usersReducer.user);
  /** What somebody else has saved meanwhile. */
  const [newer, setNewer] = useState<Snippet | null>(null);
  /** Since the last save; whoever types on while it runs saves once more. */
  const known = useRef<KnownSnippet | null>(null);

  const tellConflict = async ({ id, createdAt, updatedAt, held }: KnownSnippet) => {
    const found = (await dispatch(getResourceData({ id })))?.data.data;
    // After a restored backup the number may be another snippet's.
    if (found?.createdAt !== createdAt) {
      const reason = found ? 'serverSays.snippetGone' : 'manageResources.resourceModifiedByAnotherUser';
      dispatch(setSnackbarMessage(t(reason), 'error'));
      return undefined;
    }
    // Such a backup lacks more than what this form has changed.
    const isOlder = found.updatedAt < updatedAt;
    known.current = { ...found, held: isOlder ? [bodyOf(draftOf(found, account))] : held };
    setNewer(found);
    return 'told';
  };

  return {
    notice: newer && <ConflictNotice key={newer.updatedAt} newer={newer} />,
    async save(draft, first) {
      const before = known.current ?? first;
      const body = bodyOf(draft);
      const reply = await dispatch(
        editResource({
          // The rest may have been changed elsewhere, the folder for example.
          ...Object.assign({}, ...before.held.map((held) => changesBetween(held, body))),
          id: before.id,
          alreadySavedKeyIdentifier: before.key,
          expectedUpdatedAt: before.updatedAt,
        }),
      );
      if (!reply) return undefined;
      if ('versionConflict' in reply) return tellConflict(before);
      const saved = reply.data.data;
      known.current = { ...saved, held: [body] };
      // Deleted elsewhere meanwhile: whoever saves it wants to have it.
      if (saved.destroyTime && !(await dispatch(restoreResource(saved)))) return undefined;
      return saved;
    },
  };
};
