/** The invitations to companies and teams that wait for an answer. */
export const InvitationsHubWrapper = () => null;
