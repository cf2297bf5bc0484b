import type { Call } from '../http/route.ts';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { passwordMatches } from './passwords.ts';

const TRIES = 10;
/** From wherever: many computers together must not guess on for ever either. */
const TRIES_IN_ALL = 100;
const REST_MS = 15 * 60_000;

interface Try {
  at: number;
  client: string;
}

/** When each e-mail address was last tried, the longest ago first. */
const triesOf = new WeakMap<Service, Map<string, Try[]>>();

/** Ten wrong passwords for one account from one place in a quarter of an hour, and it rests there. */
export const checkPassword = async (
  { service, client }: Pick<Call, 'service' | 'client'>,
  email: string,
  password: string,
  hash: string | null | undefined,
): Promise<boolean> => {
  const now = service.now();
  // A clock that was set back must not lock anybody out for longer.
  const isRecent = ({ at }: Try) => Math.abs(now - at) < REST_MS;
  const addresses = triesOf.get(service) ?? new Map<string, Try[]>();
  triesOf.set(service, addresses);
  for (const [address, tries] of addresses) {
    if (tries.some(isRecent)) break;
    addresses.delete(address);
  }

  const recent = (addresses.get(email) ?? []).filter(isRecent);
  if (recent.filter((one) => one.client === client).length >= TRIES || recent.length >= TRIES_IN_ALL)
    throw new Problem(429, 'RATE_LIMITED', 'Too many wrong passwords. Please wait 15 minutes and try again.');
  // Counted before the slow check, so that many tries at once don't slip through.
  addresses.delete(email);
  addresses.set(email, [...recent, { at: now, client }]);
  if (!(await passwordMatches(password, hash, service.passwordCost))) return false;
  // What others have tried meanwhile still counts for them.
  const others = (addresses.get(email) ?? []).filter((one) => one.client !== client);
  if (others.length) addresses.set(email, others);
  else addresses.delete(email);
  return true;
};
