import { outsideFailed } from '../outside/callOutside.ts';
import type { OutsideSettings } from '../outside/outsideSettings.ts';
import { notConfigured } from '../problem.ts';
import type { Service } from '../service.ts';
import { htmlLetter, type Letter, textLetter } from './letter.ts';

const TIMEOUT_MS = 15_000;

const transportFor = async ({
  host,
  port,
  secure = port === 465,
  user,
  password,
}: OutsideSettings['mail']) => {
  // Few calls need it, and every start would pay for it.
  const { createTransport } = await import('nodemailer');
  return createTransport({
    host,
    port,
    secure,
    // The password never goes over an open line.
    requireTLS: Boolean(password),
    ...(user ? { auth: { user, pass: password ?? '' } } : {}),
    connectionTimeout: TIMEOUT_MS,
    greetingTimeout: TIMEOUT_MS,
    socketTimeout: TIMEOUT_MS,
  });
};

type Transport = Awaited<ReturnType<typeof transportFor>>;

const settingsOf = ({ outside }: Service) => {
  const settings = outside.find('mail');
  if (!settings) throw notConfigured('This server sends no mail.');
  return settings;
};

const withTransport = async (service: Service, work: (transport: Transport, from: string) => unknown) => {
  const settings = settingsOf(service);
  const transport = await transportFor(settings);
  try {
    await work(transport, settings.from);
  } catch (error) {
    // The answer of a mail server may quote the address or the user's name.
    service.log(`A mail was not sent: ${(error as { code?: string }).code ?? 'refused'}`);
    throw outsideFailed('The mail could not be sent. Please try again later.');
  } finally {
    transport.close();
  }
};

/** Answers once the mail server has taken the letter. */
export const sendMail = (service: Service, letter: Letter): Promise<void> =>
  withTransport(service, (transport, from) =>
    transport.sendMail({
      from,
      to: { name: '', address: letter.to },
      subject: letter.subject,
      text: textLetter(letter),
      html: htmlLetter(letter),
    }),
  );

/** Refuses the call if the mail server would, without a word about whom the mail is for. */
export const requireMailServer = (service: Service): Promise<void> =>
  withTransport(service, (transport) => transport.verify());
