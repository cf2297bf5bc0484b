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

export const post = (url: string, { type, content, key, signal }: Sending) =>
  new Promise<{ status: number; text: string }>((resolve, reject) => {
    const headers = {
      'content-type': type,
      'content-length': Buffer.byteLength(content),
      // Some servers turn away who does not name themselves.
      'user-agent': 'Tandrivel',
      ...(key && { authorization: `Bearer ${key}` }),
    };
    const send = new URL(url).protocol === 'https:' ? requestEncrypted : request;
    send(url, { method: 'POST', headers, signal }, (response) => {
      text(response).then((said) => resolve({ status: response.statusCode!, text: said }), reject);
    })
      .once('error', reject)
      .end(content);
  });

export const isAccepted = (status: number): boolean => status >= 200 && status < 300;
