import type { SignedInCall } from '../http/route.ts';
import { inviteTexts } from '../mail/inviteTexts.ts';
import { languageFor } from '../mail/languageFor.ts';
import { quotedName } from '../mail/letter.ts';
import { createLink } from '../mail/mailLinks.ts';
import { wasJustMailed } from '../mail/mailLog.ts';
import { sendMail } from '../mail/sendMail.ts';
import { limitReached } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { findInvitation } from './invitationRecord.ts';

/** Whoever invites and withdraws in turns must not fill somebody's mailbox. */
const MOST_AN_HOUR = 3;

/**
 * What the mails of this hour were about may have been withdrawn, and their links with it. Whoever has accepted one of
 * them finds the others in the program.
 */
const leadsSomewhere = ({ db, now }: Service, email: string): boolean => {
  const since = now() - 3_600_000;
  return (
    db.value<number>(
      `SELECT count(*) FROM invitations i WHERE email = ? AND (status = 'ACCEPTED' AND updated_at > ?
        OR EXISTS (SELECT 1 FROM mail_links WHERE invitation_id = i.id AND created_at > ?))`,
      email,
      timeText(since),
      since,
    ) > 0
  );
};

/** People with an account find the invitation in their program too; of all others only the mail tells. */
export const mailInvitation = async (call: SignedInCall, id: number): Promise<void> => {
  const { service } = call;
  if (!service.outside.find('mail')) return;
  const { email, company_name, team_name } = findInvitation(service, id, ['true']);
  // The others wait in the program, which the first mail leads to.
  if (wasJustMailed(service, email, 'invitation') && leadsSomewhere(service, email)) return;
  const name = quotedName(company_name ?? team_name ?? '');
  const texts = inviteTexts(languageFor(service, email, call.caller.accountId)).invitation;
  const { address, withdraw } = createLink(call, 'invitation', { invitationId: id });
  try {
    if (wasJustMailed(service, email, 'invitation', MOST_AN_HOUR))
      throw limitReached('The mail could not be sent. Please try again later.');
    await sendMail(service, {
      to: email,
      type: 'invitation',
      subject: texts.subject(name),
      text: [company_name ? texts.company(name) : texts.team(name)],
      link: { label: texts.label, address },
      note: texts.note,
    });
  } catch (error) {
    withdraw();
    if (service.db.value<number>('SELECT count(*) FROM accounts WHERE email = ?', email)) return;
    service.db.change('DELETE FROM invitations WHERE id = ?', id);
    throw error;
  }
};
