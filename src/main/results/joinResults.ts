import type { Area } from '#main/area.ts';
import type { Program } from '#main/program.ts';
import type { Id } from '#shared/records.ts';
import { resultRequests } from './resultRequests.ts';

export const joinResults = ({ userDataFolder, settings, cache }: Program) => {
  let lastUser: Id | undefined;
  const results = resultRequests({
    userDataFolder,
    settings,
    // Before the account has loaded, the snippets tell whose computer this is.
    userId: () => lastUser ?? cache.getCurrentUserId(),
  });
  return {
    requests: results.handlers,
    profileChanged({ id }) {
      if (!id || id === lastUser) return;
      lastUser = id;
      results.signedIn(id);
    },
    stop: results.stop,
  } satisfies Area;
};
