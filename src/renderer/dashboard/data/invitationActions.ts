/** What the signed-in user was invited to, and their answers. */
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { apiClient, type Reply, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { reportLatest } from '#renderer/foundation/reportWhile.ts';
import { serverAction } from '#renderer/foundation/serverAction.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import type { Id } from '#shared/records.ts';
import type { Invitation } from './companyRecords.ts';

export const getUserInvitations = reportLatest(
  serverAction('GET_USER_INVITATIONS', (query: { userId: Id | undefined; status: Invitation['status'] }) =>
    apiClient.get<Wrapped<Invitation[]>>('/secured/invitations', query),
  ),
);

/** What the user reads is English on purpose, whatever they speak. */
const ANSWERS = { ACCEPTED: 'Accepted', DECLINED: 'Declined' };
type Answer = keyof typeof ANSWERS;

const sendAnswer = serverAction('UPDATE_USER_INVITATION', (id: Id, status: Answer) =>
  apiClient.post<Wrapped<Invitation>>(`/secured/accept-invitation/${id}`, { status }),
);

export const updateInvitation =
  (id: Id, status: Answer): AppThunk<Promise<Reply<Wrapped<Invitation>> | undefined>> =>
  async (dispatch) => {
    const reply = await dispatch(sendAnswer(id, status));
    if (reply) dispatch(setSnackbarMessage(`Invitation ${ANSWERS[status]}`, 'success'));
    return reply;
  };
