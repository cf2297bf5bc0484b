import { useRef, useState } from 'react';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { addResource, editResource } from '#renderer/snippets/resourceActions.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { bodyOf, type SnippetDraft } from './snippetDraft.ts';

/** Saves what a form holds as one new snippet, however often it is sent. */
export const useCreateSnippet = () => {
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const [formId] = useState(() => crypto.randomUUID());
  const made = useRef<Snippet | null>(null);
  const tried = useRef(new Set<string>());

  return async (draft: SnippetDraft): Promise<Snippet | undefined> => {
    if (!userId) return undefined;
    const body = bodyOf(draft);
    if (!made.current) {
      tried.current.add(JSON.stringify(body));
      const reply = await dispatch(addResource({ user_id: userId, ...body }, formId));
      if (!reply) return undefined;
      made.current = reply.data.data;
      // Else an earlier try, whose answer got lost, may have made it of what the form held then.
      if (tried.current.size === 1) return made.current;
    }
    const { id, key, updatedAt } = made.current;
    const known = { id, alreadySavedKeyIdentifier: key, expectedUpdatedAt: updatedAt };
    const reply = await dispatch(editResource({ ...body, ...known }));
    made.current = reply && 'data' in reply ? reply.data.data : null;
    return made.current ?? undefined;
  };
};
