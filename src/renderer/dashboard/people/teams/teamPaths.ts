import type { Team } from '#renderer/dashboard/data/teamRecords.ts';

/** A library that shows the snippets of one team. */
export const snippetsOfTeam = (path: string, { id, name }: Pick<Team, 'id' | 'name'>): string =>
  `${path}?${new URLSearchParams({ teamId: String(id), teamName: name })}`;
