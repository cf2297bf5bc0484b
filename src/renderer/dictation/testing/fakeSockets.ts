/** The speech service's end of the line, for tests. */
type Message = Record<string, unknown> & { type: string };

export class FakeSocket {
  readonly address: string;
  readonly token: string;
  readyState: number = WebSocket.CONNECTING;
  sent: Message[] = [];
  closedWith: [code?: number, reason?: string] | null = null;
  onopen: (event: unknown) => void = () => {};
  onclose: (event: unknown) => void = () => {};
  onmessage: (event: unknown) => void = () => {};
  onerror: (event: unknown) => void = () => {};
  answer: (message: Message) => object | undefined = () => undefined;

  constructor(address: string, [, token = '']: string[]) {
    this.address = address;
    this.token = token;
  }

  open() {
    this.readyState = WebSocket.OPEN;
    this.onopen({});
  }
  send(text: string) {
    const message = JSON.parse(text) as Message;
    this.sent.push(message);
    const reply = this.answer(message);
    if (reply) queueMicrotask(() => this.say(reply));
  }
  say(message: object | string) {
    this.onmessage({ data: typeof message === 'string' ? message : JSON.stringify(message) });
  }
  /** The page closes; the event comes later. */
  close(code?: number, reason?: string) {
    this.closedWith = [code, reason];
    this.drop(code, reason, true);
  }
  drop(code = 1006, reason = '', wasClean = false) {
    this.readyState = WebSocket.CLOSED;
    this.onclose({ code, reason, wasClean });
  }
  types = () => this.sent.map(({ type }) => type);
}

export const fakeSockets = () => {
  const sockets: FakeSocket[] = [];
  return {
    sockets,
    last: () => sockets.at(-1)!,
    open(address: string, protocols: string[]) {
      const socket = new FakeSocket(address, protocols);
      sockets.push(socket);
      return socket as unknown as WebSocket;
    },
  };
};
