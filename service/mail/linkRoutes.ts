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
import type { Service } from '../service.ts';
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

const passwordFields = ({ password }: Texts) => [
  { name: 'password', label: password.field },
  { name: 'confirmPassword', label: password.again },
];

const passwordForm = (texts: Texts, trouble?: string): LinkPage => ({
  language: texts.language,
  title: texts['reset-password'].subject,
  text: texts.password.rules,
  form: {
    fields: passwordFields(texts),
    button: texts.password.button,
    ...(trouble ? { trouble } : {}),
  },
});

/** What was typed into the two fields of such a form, or what is wrong with it. */
const readPassword = (
  body: unknown,
  { password: texts }: Texts,
): { chosen: string } | { trouble: string } => {
  const { password, confirmPassword } = (body ?? {}) as Record<string, unknown>;
  const checked = newPassword.safeParse(password);
  if (!checked.success) return { trouble: texts.broken ?? checked.error.issues[0]!.message };
  return password === confirmPassword ? { chosen: checked.data } : { trouble: texts.differ };
};

/** Whoever opened the link in the mail owns the address; all who were signed in before may be others. */
const giveToOwner = (service: Service, accountId: number, passwordHash: string) => {
  service.db.update('accounts', accountId, { password_hash: passwordHash });
  for (const purpose of ['activate', 'reset-password'] as const) forgetLinks(service, purpose, accountId);
  confirmAddress(service, accountId);
  revokeSignIns(service, accountId, 'all');
};

const invited = (call: Call) => {
  const { service } = call;
  const row = findInvitation(service, openLink(call, 'invitation').invitation_id!, ['true']);
  if (row.status !== 'PENDING') throw notFound(inviteTextsFor(call).ended.closed);
  const accountId = service.db.value<number | undefined>(
    'SELECT id FROM accounts WHERE email = ?',
    row.email,
  );
  const account = accountId === undefined ? undefined : accountRow(service, accountId);
  const isOwnCompany = row.team_company_id !== null && row.team_company_id === account?.company_id;
  return {
    row,
    accountId,
    name: row.company_name ?? row.team_name ?? '',
    /** Anybody may have made the account, with a password that only they know; or the company that invites, which may. */
    isUnconfirmed: account !== undefined && !account.is_active && !isOwnCompany,
  };
};

const invitationPage = (
  call: Call,
  { row, accountId, name, isUnconfirmed }: ReturnType<typeof invited>,
  trouble?: string,
): LinkPage => {
  const { invitation, page } = inviteTextsFor(call);
  const texts = textsFor(call);
  const { language, password, space } = texts;
  const title = invitation.subject(name);
  if (!accountId) return { language, title, text: page.newcomer(row.email) };
  if (!isUnconfirmed)
    return { language, title, text: page.forWhom(row.email), form: { button: page.accept, shown: row.id } };
  return {
    language,
    title,
    text: [page.forWhom(row.email), password.rules].join(space),
    form: {
      fields: passwordFields(texts),
      button: page.accept,
      shown: row.id,
      ...(trouble ? { trouble } : {}),
    },
  };
};

export const linkRoutes: Route[] = [
  // Programs that look for dangerous links open each of them: only the button confirms.
  linkPage('GET /account/activate/:token', (call) => {
    const { email } = accountRow(call.service, openLink(call, 'activate').account_id!);
    const { language, activate } = textsFor(call);
    return { language, title: activate.subject, text: email, form: { button: activate.label } };
  }),

  linkPage('POST /account/activate/:token', (call) => {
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
    const texts = textsFor(call);
    const typed = readPassword(body, texts);
    if ('trouble' in typed) return passwordForm(texts, typed.trouble);
    const hash = await hashPassword(typed.chosen, service.passwordCost);
    service.db.transaction(() => {
      // The link is opened again: hashing takes its time, and it may have been used meanwhile.
      giveToOwner(service, openLink(call, 'reset-password').account_id!, hash);
    });
    return { language: texts.language, ...texts.saved };
  }),

  linkPage('GET /account/invitation/:token', (call) => invitationPage(call, invited(call))),

  linkPage('POST /account/invitation/:token', async (call) => {
    const { service, body } = call;
    const found = invited(call);
    const { row, accountId, name, isUnconfirmed } = found;
    const { shown = row.id } = (body ?? {}) as { shown?: unknown };
    // Withdrawn since, and the link leads on: nobody joins what they haven't read.
    if (Number(shown) !== row.id) return invitationPage(call, found);
    const { page, ended } = inviteTextsFor(call);
    if (!accountId) throw conflict(page.newcomer(row.email));
    if (row.company_name && accountRow(service, accountId).company_id) throw conflict(ended.haveCompany);
    const texts = textsFor(call);
    const typed = isUnconfirmed ? readPassword(body, texts) : undefined;
    if (typed && 'trouble' in typed) return invitationPage(call, invited(call), typed.trouble);
    const hash = typed && (await hashPassword(typed.chosen, service.passwordCost));
    service.db.transaction(() => {
      // The link is opened again: hashing takes its time, and it may have been used meanwhile.
      openLink(call, 'invitation');
      if (hash) giveToOwner(service, accountId, hash);
      answerInvitation(service, { accountId, id: row.id, status: 'ACCEPTED' });
      service.db.change('DELETE FROM mail_links WHERE invitation_id = ?', row.id);
    });
    const after = hash ? [texts.saved.text, page.onTheirWay].join(texts.space) : page.onTheirWay;
    return { language: texts.language, title: page.joined(name), text: after };
  }),
];
