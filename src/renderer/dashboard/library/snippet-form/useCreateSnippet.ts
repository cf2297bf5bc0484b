import { useRef, useState } from 'react';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { addResource } from '#renderer/snippets/resourceActions.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { bodyOf, type SnippetDraft } from './snippetDraft.ts';
import { type KnownSnippet, useSnippetChanges } from './useSnippetChanges.tsx';

/** Saves what a form holds as one new snippet, however often it is sent. */
export const useCreateSnippet = () => {
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const [formId] = useState(() => crypto.randomUUID());
  const changes = useSnippetChanges();
  const made = useRef<KnownSnippet | null>(null);
  const tried = useRef<object[]>([]);

  const save = async (draft: SnippetDraft): Promise<Snippet | 'told' | undefined> => {
    if (!userId) return undefined;
    if (!made.current) {
      const body = bodyOf(draft);
      const reply = await dispatch(addResource({ user_id: userId, ...body }, formId));
      tried.current.push(body);
      if (!reply) return undefined;
      const snippet = reply.data.data;
      const isFirst = tried.current.length === 1;
      // An earlier try, whose answer got lost, may have made it, and another computer may have changed it since.
      made.current = {
        ...snippet,
        updatedAt: isFirst ? snippet.updatedAt : snippet.createdAt,
        held: tried.current,
      };
      if (isFirst) return snippet;
    }
    return changes.save(draft, made.current);
  };
  return { save, notice: changes.notice };
};
