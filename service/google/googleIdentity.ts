import { decodeJwt, errors } from 'jose';
import { z } from 'zod';
import { outsideFailed } from '../outside/callOutside.ts';
import { needOutside } from '../outside/needOutside.ts';
import type { OutsideSettings } from '../outside/outsideSettings.ts';
import { post } from '../outside/post.ts';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';

const TIMEOUT_MS = 15_000;

export interface GoogleIdentity {
  googleId: string;
  email: string;
  fullName: string;
  /** Lets the program sign in without the consent page the next time. */
  refreshToken?: string | undefined;
}

type Grant = { code: string } | { refreshToken: string };

const answer = z.object({ id_token: z.string(), refresh_token: z.string().optional() });

const claims = z.object({
  iss: z.enum(['https://accounts.google.com', 'accounts.google.com']),
  aud: z.string(),
  exp: z.number(),
  sub: z.string().min(1),
  email: z.email({ pattern: z.regexes.unicodeEmail }).toLowerCase(),
  // An address that Google has not checked says nothing about who owns it.
  email_verified: z.literal(true),
  name: z.string().optional(),
});

const refused = () =>
  new Problem(401, 'GOOGLE_REFUSED', 'Google did not confirm this sign-in. Please try again.');

const readJson = (text: string): unknown => {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
};

const requestTokens = async (google: OutsideSettings['google'], grant: Grant) => {
  const form = new URLSearchParams({
    client_id: google.clientId,
    client_secret: google.clientSecret,
    ...('code' in grant
      ? { grant_type: 'authorization_code', code: grant.code, redirect_uri: google.redirect }
      : { grant_type: 'refresh_token', refresh_token: grant.refreshToken }),
  });
  const { ok, status, text } = await post(google.tokens, {
    type: 'application/x-www-form-urlencoded',
    content: form.toString(),
    signal: AbortSignal.timeout(TIMEOUT_MS),
  }).catch(() => {
    throw outsideFailed('Google can not be reached.');
  });
  if (status >= 500) throw outsideFailed('Google can not answer at the moment.');
  if (!ok) throw refused();
  const parsed = answer.safeParse(readJson(text));
  if (!parsed.success) throw outsideFailed('Google answered something that is no answer.');
  return parsed.data;
};

/**
 * Who stands behind a code or a refresh token. The token comes from Google itself over the line that we opened,
 * so its signature needs no check; whom it is for does.
 */
export const googleIdentity = async (service: Service, grant: Grant): Promise<GoogleIdentity> => {
  const google = needOutside(service, 'google');
  const { id_token, refresh_token } = await requestTokens(google, grant);
  try {
    const { sub, email, name, aud, exp } = claims.parse(decodeJwt(id_token));
    if (aud !== google.clientId || exp * 1000 <= service.now()) throw refused();
    return {
      googleId: sub,
      email,
      fullName: name?.trim() || email.split('@')[0]!,
      refreshToken: refresh_token ?? ('refreshToken' in grant ? grant.refreshToken : undefined),
    };
  } catch (error) {
    if (error instanceof z.ZodError || error instanceof errors.JOSEError) throw refused();
    throw error;
  }
};
