/** What the links in mails open. */
import { accountRow } from '../accounts/accountRecord.ts';
import { confirmAddress } from '../accounts/confirmAddress.ts';
import { newPassword } from '../accounts/newPassword.ts';
import { hashPassword } from '../accounts/passwords.ts';
import { revokeSignIns } from '../accounts/signIns.ts';
import { answerInvitation } from '../companies/answerInvitation.ts';
import { findInvitation } from '../companies/invitationRecord.ts';
import type { Call, Route } from '../http/route.ts';
import { conflict, notFound } from '../problem.ts';
import { accountTexts } from './accountTexts.ts';
import { inviteTexts } from './inviteTexts.ts';
import { type LinkPage, linkPage } from './linkPage.ts';
import { findLink, forgetLinks, type LinkPurpose } from './mailLinks.ts';

type Texts = ReturnType<typeof accountTexts>;
/** Whoever opens a link reads what their browser asks for. */
const textsFor = ({ headers }: Call): Texts => accountTexts(headers['accept-language']);
const inviteTextsFor = ({ headers }: Call) => inviteTexts(headers['accept-language']);

const openLink = (call: Call, purpose: LinkPurpose) => {
  const link = findLink(call.service, purpose, call.params.token);
  const { ended } = inviteTextsFor(call);
  // Some mail programs open each link before the user does.
  if (!link) throw notFound(purpose === 'activate' ? ended.confirmed : ended.used);
  return link;
};

const passwordForm = ({ language, password, ...texts }: Texts, trouble?: string): LinkPage => ({
  language,
  title: texts['reset-password'].subject,
  text: password.rules,
  form: {
    fields: [
      { name: 'password', label: password.field },
      { name: 'confirmPassword', label: password.again },
    ],
    button: password.button,
    ...(trouble ? { trouble } : {}),
  },
});

const invited = (call: Call) => {
  const { service } = call;
  const row = findInvitation(service, openLink(call, 'invitation').invitation_id!, ['true']);
  if (row.status !== 'PENDING') throw notFound(inviteTextsFor(call).ended.closed);
  const accountId = service.db.value<number | undefined>(
    'SELECT id FROM accounts WHERE email = ?',
    row.email,
  );
  return { row, accountId, name: row.company_name ?? row.team_name ?? '' };
};

export const linkRoutes: Route[] = [
  linkPage('GET /account/activate/:token', (call) => {
    const { account_id } = openLink(call, 'activate');
    call.service.db.transaction(() => {
      confirmAddress(call.service, account_id!);
      forgetLinks(call.service, 'activate', account_id!);
    });
    const { language, confirmed } = textsFor(call);
    return { language, ...confirmed };
  }),

  linkPage('GET /account/reset-password/:token', (call) => {
    openLink(call, 'reset-password');
    return passwordForm(textsFor(call));
  }),

  linkPage('POST /account/reset-password/:token', async (call) => {
    const { service, body } = call;
    openLink(call, 'reset-password');
    const { password, confirmPassword } = (body ?? {}) as Record<string, unknown>;
    const checked = newPassword.safeParse(password);
    const texts = textsFor(call);
    if (!checked.success)
      return passwordForm(texts, texts.password.broken ?? checked.error.issues[0]!.message);
    if (password !== confirmPassword) return passwordForm(texts, texts.password.differ);
    const hash = await hashPassword(checked.data, service.passwordCost);
    service.db.transaction(() => {
      // The link is opened again: hashing takes its time, and it may have been used meanwhile.
      const id = openLink(call, 'reset-password').account_id!;
      service.db.update('accounts', id, { password_hash: hash });
      forgetLinks(service, 'reset-password', id);
      confirmAddress(service, id);
      revokeSignIns(service, id, 'all');
    });
    return { language: texts.language, ...texts.saved };
  }),

  linkPage('GET /account/invitation/:token', (call) => {
    const { row, accountId, name } = invited(call);
    const { invitation, page } = inviteTextsFor(call);
    const { language } = textsFor(call);
    const title = invitation.subject(name);
    if (!accountId) return { language, title, text: page.newcomer(row.email) };
    return { language, title, text: page.forWhom(row.email), form: { button: page.accept } };
  }),

  linkPage('POST /account/invitation/:token', (call) => {
    const { service } = call;
    const { row, accountId, name } = invited(call);
    const { page, ended } = inviteTextsFor(call);
    if (!accountId) throw conflict(page.newcomer(row.email));
    if (row.company_name && accountRow(service, accountId).company_id) throw conflict(ended.haveCompany);
    service.db.transaction(() => {
      // Whoever opened this link has read the mail, so the address is theirs.
      confirmAddress(service, accountId);
      answerInvitation(service, { accountId, id: row.id, status: 'ACCEPTED' });
      service.db.change('DELETE FROM mail_links WHERE invitation_id = ?', row.id);
    });
    return { language: textsFor(call).language, title: page.joined(name), text: page.onTheirWay };
  }),
];
