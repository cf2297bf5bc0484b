import { type AddressInfo, createServer, type Socket } from 'node:net';

export interface ReceivedMail {
  to: string;
  subject: string;
  /** All parts, decoded. */
  text: string;
  /** The first address in it. */
  link: string;
}

const unquote = (text: string) =>
  Buffer.from(
    text
      .replace(/=\r\n/g, '')
      .replace(/=([0-9A-F]{2})/g, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16))),
    'latin1',
  ).toString();

const decodeSubject = (text: string) =>
  text
    .replace(/\r\n /g, '')
    .replace(/=\?UTF-8\?B\?(.*?)\?=/gi, (_, code: string) => Buffer.from(code, 'base64').toString())
    .replace(/=\?UTF-8\?Q\?(.*?)\?=/gi, (_, code: string) => unquote(code.replaceAll('_', ' ')));

const mailOf = (to: string, data: string): ReceivedMail => {
  const text = unquote(data);
  return {
    to,
    subject: decodeSubject(/^Subject: (.*(?:\r\n .*)*)/m.exec(data)?.[1] ?? ''),
    text,
    link: /http:\/\/[^\s"]+/.exec(text)?.[0] ?? '',
  };
};

/** Takes mails as a real server does, and delivers them to the test. */
export const startMailServer = async () => {
  const mails: ReceivedMail[] = [];
  const state: { refuse: boolean | readonly string[] } = { refuse: false };

  const serve = (socket: Socket) => {
    let rest = '';
    let to = '';
    let inData = false;
    const say = (line: string) => socket.write(`${line}\r\n`);
    const hear = (line: string) => {
      if (/^EHLO|^HELO/i.test(line)) return say('250 test');
      if (/^RCPT TO/i.test(line)) {
        to = /<(.*)>/.exec(line)?.[1] ?? '';
        const refused = Array.isArray(state.refuse) ? state.refuse.includes(to) : state.refuse;
        return say(refused ? '550 no such mailbox' : '250 ok');
      }
      if (/^DATA/i.test(line)) {
        inData = true;
        return say('354 go on');
      }
      if (/^QUIT/i.test(line)) return socket.end('221 bye\r\n');
      return say('250 ok');
    };
    socket.on('error', () => {});
    socket.on('data', (chunk) => {
      rest += chunk.toString('latin1');
      for (;;) {
        const end = inData ? '\r\n.\r\n' : '\r\n';
        const at = rest.indexOf(end);
        if (at < 0) return;
        const piece = rest.slice(0, at);
        rest = rest.slice(at + end.length);
        if (inData) {
          inData = false;
          mails.push(mailOf(to, piece));
          say('250 taken');
        } else hear(piece);
      }
    });
    say('220 test');
  };

  const server = createServer(serve);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  return {
    mails,
    state,
    settings: { host: '127.0.0.1', port, from: 'Tandrivel Raradi <hello@example.org>' },
    /** The next mail to somebody, once it is there; it is taken out of the box. */
    async next(to: string): Promise<ReceivedMail> {
      for (let tries = 0; tries < 200; tries++) {
        const at = mails.findIndex((mail) => mail.to === to);
        if (at >= 0) return mails.splice(at, 1)[0]!;
        await new Promise((resolve) => setTimeout(resolve, 25));
      }
      throw new Error(`No mail for ${to}`);
    },
    stop: () => new Promise((resolve) => server.close(resolve)),
  };
};

/** Presses the button on the page behind a link, as a browser does. */
export const pressButton = async (
  link: string,
  fields: Record<string, string> = {},
  origin = new URL(link).origin,
) => {
  const response = await fetch(link, {
    method: 'POST',
    body: new URLSearchParams(fields),
    headers: { origin },
  });
  return { status: response.status, page: await response.text() };
};
