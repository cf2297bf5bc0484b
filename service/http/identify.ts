import { readAccessToken } from '../accounts/accessTokens.ts';
import { checkSignIn } from '../accounts/signIns.ts';
import type { Call, Caller } from './route.ts';

const bearer = ({ headers }: Call) => /^Bearer +(\S+)$/i.exec(headers.authorization ?? '')?.[1];

const identifyBy = async (call: Call, token: string | undefined): Promise<Caller> => {
  const caller = await readAccessToken(call.service, token);
  checkSignIn(call, caller);
  return caller;
};

/**
 * Who sent this. A token in the body counts only where the header's doesn't: a request that is repeated
 * after a refresh still carries the old one in its body.
 */
export const identify = async (call: Call, tokenInBody?: string): Promise<Caller> => {
  const token = bearer(call);
  if (!tokenInBody) return identifyBy(call, token);
  if (!token) return identifyBy(call, tokenInBody);
  return identifyBy(call, token).catch(() => identifyBy(call, tokenInBody));
};

/** Signing out works with an expired token too. */
export const identifyLeaving = (call: Call): Promise<Caller> =>
  readAccessToken(call.service, bearer(call), { allowExpired: true });
