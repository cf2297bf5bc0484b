/** The mails that an account gets about itself. */
import type { AccountRow } from '../accounts/accountRecord.ts';
import type { Call } from '../http/route.ts';
import { accountTexts } from './accountTexts.ts';
import { createLink, justSent, type LinkPurpose } from './mailLinks.ts';
import { sendMail } from './sendMail.ts';

type Recipient = Pick<AccountRow, 'id' | 'email'>;
type Sender = Pick<Call, 'service' | 'headers'>;

/** Answers whether a mail went out: within a minute of the last one it does not. */
const sendLink = async (
  call: Sender,
  purpose: LinkPurpose & ('activate' | 'reset-password'),
  { id, email }: Recipient,
) => {
  if (justSent(call.service, purpose, id)) return false;
  const language = call.service.db.value<string | null>(
    `SELECT settings ->> 'language' FROM accounts WHERE id = ?`,
    id,
  );
  const texts = accountTexts(language);
  const { subject, text, note } = texts[purpose];
  const letter = {
    subject,
    text: [text],
    note: [texts.once, ...(call.service.publicUrl ? [] : [texts.here]), note].join(texts.space),
  };
  const label = purpose === 'activate' ? texts.activate.label : subject;
  const { address, withdraw } = createLink(call, purpose, { accountId: id });
  try {
    await sendMail(call.service, { to: email, type: purpose, ...letter, link: { label, address } });
  } catch (error) {
    withdraw();
    throw error;
  }
  return true;
};

export const sendConfirmation = (call: Sender, account: Recipient) => sendLink(call, 'activate', account);
export const sendPasswordReset = (call: Sender, account: Recipient) =>
  sendLink(call, 'reset-password', account);
