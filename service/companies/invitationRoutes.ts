import { z } from 'zod';
import { requireConfirmed } from '../accounts/confirmAddress.ts';
import { created, pageOf } from '../http/answer.ts';
import { countRows, type Listing, listRows, oneOf } from '../http/listRows.ts';
import { commaList, pathId } from '../http/queryValues.ts';
import { emailAddress, readBody } from '../http/readBody.ts';
import { type Route, type SignedInCall, user } from '../http/route.ts';
import { conflict } from '../problem.ts';
import { answerInvitation } from './answerInvitation.ts';
import { requireCompanyAdministrator } from './companyAccess.ts';
import { deleteInvitations } from './deleteInvitations.ts';
import {
  findInvitation,
  INVITATION_COLUMNS,
  INVITATIONS,
  type InvitationRow,
  invitationRecord,
  sentTo,
} from './invitationRecord.ts';
import { announceAnswer, createInvitation, expireInvitations } from './invitations.ts';
import { mailInvitation } from './mailInvitation.ts';

const listing = (call: SignedInCall): Listing => ({
  columns: INVITATION_COLUMNS,
  from: INVITATIONS,
  id: 'i.id',
  where: [
    call.query.companyId
      ? ['i.company_id = ?', requireCompanyAdministrator(call.service, call.caller)]
      : sentTo(call.service, call.caller.accountId),
    ...(call.query.status ? [oneOf('i.status', commaList(call.query.status))] : []),
  ],
  search: ['i.email'],
  orderBy: { created_at: 'i.created_at', email: 'i.email', status: 'i.status' },
});

export const invitationRoutes: Route[] = [
  user('GET /secured/invitations', (call) => {
    expireInvitations(call.service);
    return pageOf(listRows<InvitationRow>(call.service.db, listing(call), call.query), invitationRecord);
  }),

  user('POST /secured/invitations', async (call) => {
    const { service, caller, body } = call;
    const companyId = requireCompanyAdministrator(service, caller);
    requireConfirmed(service, caller);
    const { email } = readBody(z.object({ email: emailAddress }), body);
    if (
      service.db.value<number>(
        'SELECT count(*) FROM accounts WHERE email = ? AND company_id = ?',
        email,
        companyId,
      )
    )
      throw conflict('This person is already in your company.');
    // Somebody who left may be asked again.
    service.db.change(
      "DELETE FROM invitations WHERE email = ? AND company_id = ? AND status = 'ACCEPTED'",
      email,
      companyId,
    );
    const id = createInvitation(service, { email, companyId });
    await mailInvitation(call, id);
    return created(invitationRecord(findInvitation(service, id, ['true'])));
  }),

  user('DELETE /secured/invitations/:id', ({ service, caller, params }) => {
    const companyId = requireCompanyAdministrator(service, caller);
    const invitation = findInvitation(service, pathId(params.id), ['i.company_id = ?', companyId]);
    const { id } = invitation;
    deleteInvitations(service, ['id = ?', id]);
    announceAnswer(service, invitation);
    return { id };
  }),

  user('POST /secured/accept-invitation/:id', ({ service, caller, params, body }) => {
    const { accountId } = caller;
    const id = pathId(params.id);
    const { status } = readBody(z.object({ status: z.enum(['ACCEPTED', 'DECLINED']) }), body);
    if (
      countRows(service.db, { from: INVITATIONS, where: [['i.id = ?', id], sentTo(service, accountId)] }) ===
      0
    )
      requireConfirmed(service, caller);
    return invitationRecord(answerInvitation(service, { accountId, id, status }));
  }),
];
