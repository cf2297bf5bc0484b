import { outsideFailed } from '../outside/callOutside.ts';
import type { OutsideSettings } from '../outside/outsideSettings.ts';
import { notConfigured } from '../problem.ts';
import type { Service } from '../service.ts';
import { htmlLetter, type Letter, textLetter } from './letter.ts';
import { logMail, type MailEntry } from './mailLog.ts';

const TIMEOUT_MS = 15_000;

const transportFor = async (
  { host, port, secure = port === 465, user, password }: OutsideSettings['mail'],
  pool: boolean,
) => {
  // Few calls need it, and every start would pay for it.
  const { createTransport } = await import('nodemailer');
  const server = {
    host,
    port,
    secure,
    // The password never goes over an open line.
    requireTLS: Boolean(password),
    ...(user ? { auth: { user, pass: password ?? '' } } : {}),
    connectionTimeout: TIMEOUT_MS,
    greetingTimeout: TIMEOUT_MS,
    socketTimeout: TIMEOUT_MS,
  };
  return pool ? createTransport({ ...server, pool }) : createTransport(server);
};

type Transport = Awaited<ReturnType<typeof transportFor>>;

interface Mail {
  to: string;
  subject: string;
  text: string;
  html: string;
}

const settingsOf = ({ outside }: Service) => {
  const settings = outside.find('mail');
  if (!settings) throw notConfigured('This server sends no mail.');
  return settings;
};

const failure = (service: Service, error: unknown) => {
  // The answer of a mail server may quote the address or the user's name.
  service.log(`A mail was not sent: ${(error as { code?: string }).code ?? 'refused'}`);
  return outsideFailed('The mail could not be sent. Please try again later.');
};

const deliver = async (transport: Transport, from: string, { to, ...mail }: Mail, entry: MailEntry) => {
  try {
    const { messageId } = await transport.sendMail({
      from,
      to: { name: '', address: to },
      // Many mail programs don't show pictures that stand in the text itself.
      attachDataUrls: true,
      ...mail,
    });
    entry.sent(messageId);
  } catch (error) {
    entry.failed(error);
    throw error;
  }
};

/** Answers once the mail server has taken the letter. */
export const sendMail = async (service: Service, letter: Letter): Promise<void> => {
  const { to, type, subject, link } = letter;
  const withoutSecret = link ? { ...letter, link: { ...link, address: '' } } : letter;
  const entry = logMail(service, { to, type, subject, body: htmlLetter(withoutSecret) });
  let settings: OutsideSettings['mail'];
  try {
    settings = settingsOf(service);
  } catch (error) {
    entry.failed(error);
    throw error;
  }
  const transport = await transportFor(settings, false);
  try {
    const mail = { to, subject, text: textLetter(letter), html: htmlLetter(letter) };
    await deliver(transport, settings.from, mail, entry);
  } catch (error) {
    throw failure(service, error);
  } finally {
    transport.close();
  }
};

/** Sends one text to many, each in a mail of their own. `onSent` is called for each that the mail server has taken. */
export const sendToMany = async (
  service: Service,
  recipients: readonly string[],
  { type, ...mail }: Omit<Mail, 'to'> & { type: string },
  onSent: () => void = () => {},
): Promise<void> => {
  const settings = settingsOf(service);
  const entries = service.db.transaction(() => {
    let first: MailEntry | undefined;
    return recipients.map((to) => {
      const entry = logMail(service, { to, type, subject: mail.subject, body: first ?? mail.html });
      first ??= entry;
      return { to, entry };
    });
  });
  const transport = await transportFor(settings, true);
  const outcomes = await Promise.allSettled(
    entries.map(({ to, entry }) => deliver(transport, settings.from, { to, ...mail }, entry).then(onSent)),
  );
  transport.close();
  const refused = outcomes.filter((outcome) => outcome.status === 'rejected');
  if (refused.length) {
    const problem = failure(service, refused[0]!.reason);
    if (refused.length === recipients.length) throw problem;
  }
};

/** Refuses the call if the mail server would, without a word about whom the mail is for. */
export const requireMailServer = async (service: Service): Promise<void> => {
  const transport = await transportFor(settingsOf(service), false);
  try {
    await transport.verify();
  } catch (error) {
    throw failure(service, error);
  } finally {
    transport.close();
  }
};
