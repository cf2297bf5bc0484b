import { ask } from '#renderer/foundation/bridge.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import type { Id, SnippetType } from '#shared/records.ts';

/** The snippet as this computer has it. It doesn't know the folder. */
export const copyHere = async (id: Id): Promise<Snippet | null> => {
  const [found] = await ask('getAllCachedResources', { after: Number(id) - 1 }, []);
  if (!found || found.id !== Number(id)) return null;
  return {
    ...found,
    type: found.type as SnippetType,
    user_id: found.userId ?? 0,
    createdAt: found.createdAt ?? '',
    updatedAt: found.updatedAt ?? '',
    resource_folders_ids: null,
    folder_name: null,
    destroyTime: null,
  };
};
