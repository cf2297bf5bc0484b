// By their own paths: the whole library takes three times as long to load.
import type { JWTPayload } from 'jose';
import { JWSSignatureVerificationFailed, JWTExpired } from 'jose/errors';
import { SignJWT } from 'jose/jwt/sign';
import { jwtVerify } from 'jose/jwt/verify';
import type { Caller } from '../http/route.ts';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';

type Signer = Pick<Service, 'secret' | 'accessTokenSeconds' | 'now'>;

export const signAccessToken = (service: Signer, { accountId, signInId }: Caller): Promise<string> => {
  const issued = Math.floor(service.now() / 1000);
  return new SignJWT({ id: accountId, sid: signInId })
    .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
    .setIssuedAt(issued)
    .setExpirationTime(issued + service.accessTokenSeconds)
    .sign(service.secret);
};

const callerIn = ({ id, sid }: JWTPayload): Caller => {
  if (typeof id !== 'number' || typeof sid !== 'string') throw unreadable();
  return { accountId: id, signInId: sid };
};

const unreadable = () => new Problem(401, 'AUTH_TOKEN_ERROR', 'The access token is not readable.');

interface Verified {
  caller: Caller;
  /** Seconds since the epoch. */
  expires: number;
}

/** Each program sends the same token for an hour, and to check its signature takes longer than most answers. */
const verified = new WeakMap<Uint8Array, Map<string, Verified>>();
const MOST_VERIFIED = 10_000;

const remember = ({ secret }: Signer, token: string, found: Verified) => {
  const known = verified.get(secret) ?? new Map<string, Verified>();
  verified.set(secret, known);
  if (known.size >= MOST_VERIFIED) known.delete(known.keys().next().value!);
  known.set(token, found);
};

/** Reads who the token was given to; whether that sign-in still stands is another question. */
export const readAccessToken = async (
  service: Signer,
  token: string | undefined,
  { allowExpired = false } = {},
): Promise<Caller> => {
  if (!token) throw new Problem(401, 'AUTH_NO_TOKEN', 'Please sign in.');
  const known = verified.get(service.secret)?.get(token);
  if (known && known.expires * 1000 > service.now()) return known.caller;
  try {
    const { payload } = await jwtVerify(token, service.secret, {
      algorithms: ['HS256'],
      currentDate: new Date(service.now()),
    });
    const caller = callerIn(payload);
    if (payload.exp) remember(service, token, { caller, expires: payload.exp });
    return caller;
  } catch (error) {
    if (error instanceof JWTExpired) {
      if (allowExpired) return callerIn(error.payload);
      throw new Problem(401, 'AUTH_EXPIRED_TOKEN', 'The access token has expired.');
    }
    if (error instanceof JWSSignatureVerificationFailed)
      throw new Problem(401, 'AUTH_INVALID_TOKEN', 'The access token is not valid.');
    throw unreadable();
  }
};
