/**
 * Pages that are opened from files say "null" when they are asked where they come from, and so can any web page.
 * The program's own pages are told by their address instead: it begins with a secret that no other page knows.
 */
import type { IncomingMessage } from 'node:http';

const PREFIX = '/pages-';

export const pagesAddress = (url: string, secret: string): string => `${url}${PREFIX}${secret}`;

export const ownPages = (secret: string) => {
  const begin = `${PREFIX}${secret}/`;
  const own = new WeakSet<IncomingMessage>();
  return {
    /** The address without the secret. */
    rewriteUrl(request: IncomingMessage): string {
      const url = request.url ?? '/';
      if (!url.startsWith(begin)) return url;
      own.add(request);
      return url.slice(begin.length - 1);
    },
    sent: (request: IncomingMessage): boolean => own.has(request),
  };
};
