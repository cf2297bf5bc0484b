/** Posts something and reads the answer. Node's own `fetch` would hold 10 MB and more from its first use on. */
import { request } from 'node:http';
import { request as requestEncrypted } from 'node:https';
import { text } from 'node:stream/consumers';

export interface Posted {
  type: 'application/json' | 'application/x-www-form-urlencoded' | `multipart/form-data; boundary=${string}`;
  content: string | Buffer;
}

interface Sending extends Posted {
  key?: string | undefined;
  signal: AbortSignal;
}

interface Reply {
  ok: boolean;
  status: number;
  text: string;
}

export const post = (url: string, { type, content, key, signal }: Sending) =>
  new Promise<Reply>((resolve, reject) => {
    const headers = {
      'content-type': type,
      'content-length': Buffer.byteLength(content),
      // Some servers turn away who does not name themselves.
      'user-agent': 'Tandrivel',
      ...(key && { authorization: `Bearer ${key}` }),
    };
    const send = new URL(url).protocol === 'https:' ? requestEncrypted : request;
    send(url, { method: 'POST', headers, signal }, (response) => {
      const status = response.statusCode!;
      const ok = status >= 200 && status < 300;
      text(response).then((said) => resolve({ ok, status, text: said }), reject);
    })
      .on('error', reject)
      .end(content);
  });
