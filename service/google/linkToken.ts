import { errors, jwtVerify, SignJWT } from 'jose';
import { z } from 'zod';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import type { GoogleIdentity } from './googleIdentity.ts';

/** Keeps this token apart from those that open accounts: all are signed with one secret. */
const PURPOSE = 'link-google';
const LIFE_SECONDS = 600;

const identity = z.object({
  googleId: z.string(),
  email: z.string(),
  fullName: z.string(),
  refreshToken: z.string().optional(),
});

/** What Google said, for the moment in which the user looks for the account's password. */
export const signLinkToken = (service: Service, who: GoogleIdentity): Promise<string> => {
  const seconds = Math.floor(service.now() / 1000);
  return new SignJWT({ ...who })
    .setProtectedHeader({ alg: 'HS256' })
    .setAudience(PURPOSE)
    .setExpirationTime(seconds + LIFE_SECONDS)
    .sign(service.secret);
};

export const readLinkToken = async (service: Service, token: string): Promise<GoogleIdentity> => {
  try {
    const { payload } = await jwtVerify(token, service.secret, {
      algorithms: ['HS256'],
      audience: PURPOSE,
      currentDate: new Date(service.now()),
    });
    return identity.parse(payload);
  } catch (error) {
    if (!(error instanceof errors.JOSEError || error instanceof z.ZodError)) throw error;
    throw new Problem(401, 'GOOGLE_REFUSED', 'This took too long. Please sign in with Google again.');
  }
};
