import { actionTypes } from '../../foundation/actionTypes.ts';
import { apiClient, type Wrapped } from '../../foundation/apiClient.ts';
import type { WindowStore } from '../../foundation/store.ts';
import { present } from './present.ts';

/** Whoever has left the last shared team can't stay on its screens; the others see their lists anew. */
export const recheckSharedTeams = async (store: WindowStore): Promise<void> => {
  const { user, route, say } = present(store);
  const isTeamList = route().includes('/teams/shared-list');
  const isSnippetList = route().includes('/teams/shared-resources');
  const refresh = (type: 'REFRESH_SHARED_TEAMS' | 'REFRESH_SHARED_RESOURCES') =>
    store.dispatch({ type: actionTypes[type], payload: new Date() });

  const count = await apiClient
    .get<Wrapped<number>>('/secured/shared-teams-count', { userId: user()?.id, type: 'TEAM' })
    .then(
      ({ data }) => data.data,
      () => undefined,
    );
  if (count !== 0) {
    if (isTeamList) refresh('REFRESH_SHARED_TEAMS');
    if (isSnippetList) refresh('REFRESH_SHARED_RESOURCES');
  } else if (isTeamList || isSnippetList) {
    window.location.hash = '#/teams/list';
    refresh('REFRESH_SHARED_TEAMS');
    say('error', 'header.noLongerPartOfSharedTeams');
  }
};
