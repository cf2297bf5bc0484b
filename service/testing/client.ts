import { createParser } from 'eventsource-parser';

export interface Reply {
  status: number;
  headers: Headers;
  // Tests read what they expect to find; a wrong shape fails them.
  // biome-ignore lint/suspicious/noExplicitAny: see above
  body: any;
  // biome-ignore lint/suspicious/noExplicitAny: see above
  data: any;
  code: string | undefined;
}

export interface ReceivedEvent {
  name: string;
  data: unknown;
}

/** Speaks to the service as the windows do. */
export class Client {
  readonly url: string;
  id = 0;
  email = '';
  accessToken = '';
  refreshToken = '';

  constructor(url: string) {
    this.url = url;
  }

  async signIn(email: string, password: string, headers: Record<string, string> = {}): Promise<Client> {
    const { data, body } = await this.post('/auth', { email, password }, headers);
    if (!data) throw new Error(`Not signed in: ${JSON.stringify(body)}`);
    this.id = data.user.id;
    this.email = data.user.email;
    this.accessToken = data.accessToken;
    this.refreshToken = data.refresh_token;
    return this;
  }

  /** An access token holds for an hour. */
  async renew(): Promise<void> {
    const { refreshToken } = this;
    this.accessToken = '';
    const { data, body } = await this.post('/token/refresh', { refreshToken });
    if (!data) throw new Error(`Not renewed: ${JSON.stringify(body)}`);
    this.accessToken = data.accessToken;
    this.refreshToken = data.refresh_token;
  }

  async send(
    method: string,
    path: string,
    body?: unknown,
    headers: Record<string, string> = {},
  ): Promise<Reply> {
    const response = await fetch(`${this.url}/api/v1${path}`, {
      method,
      headers: {
        ...(this.accessToken ? { authorization: `Bearer ${this.accessToken}` } : {}),
        ...(body === undefined ? {} : { 'content-type': 'application/json' }),
        ...headers,
      },
      ...(body === undefined ? {} : { body: typeof body === 'string' ? body : JSON.stringify(body) }),
    });
    const text = await response.text();
    const json = response.headers.get('content-type')?.startsWith('application/json');
    const parsed = json ? JSON.parse(text) : text;
    return {
      status: response.status,
      headers: response.headers,
      body: parsed,
      data: parsed?.data,
      code: parsed?.code,
    };
  }

  get = (path: string, headers?: Record<string, string>) => this.send('GET', path, undefined, headers);
  post = (path: string, body?: unknown, headers?: Record<string, string>) =>
    this.send('POST', path, body, headers);
  put = (path: string, body?: unknown) => this.send('PUT', path, body);
  patch = (path: string, body?: unknown) => this.send('PATCH', path, body);
  delete = (path: string) => this.send('DELETE', path);

  /** The events of this sign-in's stream as they arrive, until the service or `close` ends it. */
  async listen(): Promise<{ events: ReceivedEvent[]; ended: Promise<void>; close(): void }> {
    const abort = new AbortController();
    const response = await fetch(`${this.url}/api/v1/secured/sse`, {
      headers: { authorization: `Bearer ${this.accessToken}` },
      signal: abort.signal,
    });
    const events: ReceivedEvent[] = [];
    const parser = createParser({
      onEvent: ({ event, data }) => events.push({ name: event ?? '', data: JSON.parse(data) }),
    });
    const read = async () => {
      const decoder = new TextDecoder();
      for await (const chunk of response.body!) parser.feed(decoder.decode(chunk, { stream: true }));
    };
    return { events, ended: read().catch(() => {}), close: () => abort.abort() };
  }
}

export const snippet = (key: string, changes: object = {}) => ({
  name: `Snippet ${key}`,
  key,
  prefix: ';',
  type: 'text',
  value: `<p>${key}</p>`,
  variableChoices: null,
  resource_folders_ids: null,
  folder_name: null,
  ...changes,
});
