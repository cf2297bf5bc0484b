/** The mails that an account gets about itself. */
import type { AccountRow } from '../accounts/accountRecord.ts';
import type { Call, Caller } from '../http/route.ts';
import { accountTexts } from './accountTexts.ts';
import { languageFor } from './languageFor.ts';
import { createLink, justSent, type LinkPurpose } from './mailLinks.ts';
import { sendMail } from './sendMail.ts';

type Recipient = Pick<AccountRow, 'id' | 'email'>;
/** With a caller the mail is in their language, unless the account has one. */
type Sender = Pick<Call, 'service' | 'headers'> & { caller?: Caller };

/** Answers whether a mail went out: within a minute of the last one it does not. */
const sendLink = async (
  call: Sender,
  purpose: LinkPurpose & ('activate' | 'reset-password'),
  { id, email }: Recipient,
) => {
  if (justSent(call.service, purpose, id)) return false;
  const texts = accountTexts(languageFor(call.service, email, call.caller?.accountId ?? id));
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
