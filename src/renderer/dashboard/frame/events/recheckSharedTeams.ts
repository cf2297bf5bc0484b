import { refreshSharedResources, refreshSharedTeams } from '#renderer/dashboard/data/teamActions.ts';
import { apiClient, type Wrapped } from '#renderer/foundation/apiClient.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { present } from './present.ts';

/** Whoever has left the last shared team can't stay on its screens; the others see their lists anew. */
export const recheckSharedTeams = async (store: WindowStore): Promise<void> => {
  const { user, route, say } = present(store);
  const isTeamList = route().includes('/teams/shared-list');
  const isSnippetList = route().includes('/teams/shared-resources');

  const count = await apiClient
    .get<Wrapped<number>>('/secured/shared-teams-count', { userId: user()?.id, type: 'TEAM' })
    .then(
      ({ data }) => data.data,
      () => undefined,
    );
  if (count !== 0) {
    if (isTeamList) store.dispatch(refreshSharedTeams());
    if (isSnippetList) store.dispatch(refreshSharedResources());
  } else if (isTeamList || isSnippetList) {
    window.location.hash = '#/teams/list';
    store.dispatch(refreshSharedTeams());
    say('error', 'header.noLongerPartOfSharedTeams');
  }
};
