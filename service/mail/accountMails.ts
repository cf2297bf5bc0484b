/** The mails that an account gets about itself. */
import type { AccountRow } from '../accounts/accountRecord.ts';
import type { Call } from '../http/route.ts';
import { createLink, justSent, type LinkPurpose } from './mailLinks.ts';
import { sendMail } from './sendMail.ts';

type Recipient = Pick<AccountRow, 'id' | 'email'>;
type Sender = Pick<Call, 'service' | 'headers'>;

const ONCE = 'The link works once.';
/** Without a public address it leads to the service on the user's own computer. */
const HERE = ' Open it on the computer on which you use Tandrivel Raradi.';

const letters = {
  activate: {
    subject: 'Confirm your e-mail address',
    text: ['Welcome to Tandrivel Raradi. Please confirm that this is your e-mail address.'],
    label: 'Confirm my address',
    note: `${ONCE} If you have not created an account, ignore this mail.`,
  },
  'reset-password': {
    subject: 'Choose a new password',
    text: ['You asked for a new password for Tandrivel Raradi.'],
    label: 'Choose a new password',
    note: `${ONCE} It lasts an hour. If you have not asked for it, ignore this mail: your password stays.`,
  },
};

/** Answers whether a mail went out: within a minute of the last one it does not. */
const sendLink = async (
  call: Sender,
  purpose: LinkPurpose & keyof typeof letters,
  { id, email }: Recipient,
) => {
  if (justSent(call.service, purpose, id)) return false;
  const { label, ...letter } = letters[purpose];
  const note = letter.note + (call.service.publicUrl ? '' : HERE);
  const { address, withdraw } = createLink(call, purpose, { accountId: id });
  try {
    await sendMail(call.service, { to: email, type: purpose, ...letter, note, link: { label, address } });
  } catch (error) {
    withdraw();
    throw error;
  }
  return true;
};

export const sendConfirmation = (call: Sender, account: Recipient) => sendLink(call, 'activate', account);
export const sendPasswordReset = (call: Sender, account: Recipient) =>
  sendLink(call, 'reset-password', account);
