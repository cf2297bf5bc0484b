import { useChange } from '#renderer/ui/useChange.ts';
import { useDashboard } from './stores.ts';

/** Runs once a team, its people or an invitation has come, gone or changed, also elsewhere. */
export const useTeamNews = (refresh: () => unknown): void =>
  useChange(
    useDashboard((state) => state.teamsReducer.refreshTeams),
    refresh,
  );
