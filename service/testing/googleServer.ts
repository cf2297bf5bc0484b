import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { SignJWT } from 'jose';

export interface GoogleUser {
  sub: string;
  email: string;
  name?: string;
  email_verified?: boolean;
}

/**
 * Stands in for Google: a consent page that sends everybody on with the code "agreed", and the place where codes
 * and refresh tokens are exchanged. A code works once, as Google's do.
 */
export const startGoogleServer = async (redirect = 'http://127.0.0.1/signed-in') => {
  const codes = new Map<string, GoogleUser>();
  const refreshTokens = new Map<string, GoogleUser>();
  /** What the next tokens claim, besides who signs in. */
  const claims = { iss: 'https://accounts.google.com', aud: 'client' };

  const tokensFor = async (fields: URLSearchParams) => {
    const refreshToken = fields.get('refresh_token') ?? '';
    const code = fields.get('code') ?? '';
    const user = refreshTokens.get(refreshToken) ?? codes.get(code);
    const known = fields.get('client_id') === 'client' && fields.get('client_secret') === 'secret';
    if (!user || !known || (code && fields.get('redirect_uri') !== redirect)) return undefined;
    codes.delete(code);
    const next = `refresh-${user.sub}`;
    refreshTokens.set(next, user);
    const id_token = await new SignJWT({ email_verified: true, ...user, ...claims })
      .setProtectedHeader({ alg: 'HS256' })
      .setExpirationTime('1h')
      .sign(new TextEncoder().encode('a key that nobody here knows, as with Google'));
    return { id_token, ...(code ? { refresh_token: next } : {}) };
  };

  const server = createServer(async (request, response) => {
    const url = new URL(request.url ?? '/', 'http://google');
    if (url.pathname === '/consent') {
      const back = new URL(url.searchParams.get('redirect_uri') ?? redirect);
      back.search = String(
        new URLSearchParams({ state: url.searchParams.get('state') ?? '', code: 'agreed', scope: 'email' }),
      );
      response.setHeader('content-type', 'text/html');
      response.end(`<title>Consent</title><a href="${String(back).replaceAll('&', '&amp;')}">Allow</a>`);
      return;
    }
    let body = '';
    for await (const chunk of request) body += chunk;
    const tokens = await tokensFor(new URLSearchParams(body));
    response.writeHead(tokens ? 200 : 400, { 'content-type': 'application/json' });
    response.end(JSON.stringify(tokens ?? { error: 'invalid_grant' }));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    claims,
    refreshTokens,
    settings: {
      clientId: 'client',
      clientSecret: 'secret',
      redirect,
      consent: `${url}/consent`,
      tokens: `${url}/token`,
    },
    /** The code that Google sends back once this user has agreed. */
    agree(user: GoogleUser, code = `code-${user.sub}`) {
      codes.set(code, user);
      return code;
    },
    stop: () => {
      server.closeAllConnections();
      return new Promise((resolve) => server.close(resolve));
    },
  };
};
