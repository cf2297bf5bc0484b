import { TeamPage } from './TeamPage.tsx';

/** One of the user's own teams, or a new one. */
export const TeamWrapper = () => <TeamPage kind="teams" mayEdit />;
