import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestCases, slice } from '#renderer/foundation/slices/slice.ts';
import type { Invitation } from './companyRecords.ts';

export interface InvitationsState {
  invitations: Wrapped<Invitation[]> | never[];
  invitationsLoader: boolean;
  /** The number as the service's header tells it. */
  totalInvitations: string | number;
  updateInvitationLoader: boolean;
  /** Counts the answers that failed: what is shown may be out of date then. */
  invitationError: number;
}

const initial: InvitationsState = {
  invitations: [],
  invitationsLoader: false,
  totalInvitations: 0,
  updateInvitationLoader: false,
  invitationError: 0,
};

const request = requestCases<InvitationsState>();

export const invitationsReducer = slice(initial, {
  ...request('GET_USER_INVITATIONS', 'invitationsLoader', (_, reply: Reply<Wrapped<Invitation[]>>) => ({
    invitations: reply.data,
    totalInvitations: reply.headers?.['x-total-count'] ?? 0,
  })),
  ...request('UPDATE_USER_INVITATION', 'updateInvitationLoader'),
  UPDATE_USER_INVITATION_ERROR: (state) => ({
    ...state,
    updateInvitationLoader: false,
    invitationError: state.invitationError + 1,
  }),
});
