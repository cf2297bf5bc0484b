import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { passwordMatches } from './passwords.ts';

const TRIES = 10;
const REST_MS = 15 * 60_000;

/** When each address was last tried, the longest ago first. */
const triesOf = new WeakMap<Service, Map<string, number[]>>();

/** Ten wrong passwords for one address in a quarter of an hour, and it rests. */
export const checkPassword = async (
  service: Service,
  email: string,
  password: string,
  hash: string | null | undefined,
): Promise<boolean> => {
  const now = service.now();
  // A clock that was set back must not lock anybody out for longer.
  const isRecent = (at: number) => Math.abs(now - at) < REST_MS;
  const addresses = triesOf.get(service) ?? new Map<string, number[]>();
  triesOf.set(service, addresses);
  for (const [address, tries] of addresses) {
    if (tries.some(isRecent)) break;
    addresses.delete(address);
  }

  const recent = (addresses.get(email) ?? []).filter(isRecent);
  if (recent.length >= TRIES)
    throw new Problem(429, 'RATE_LIMITED', 'Too many wrong passwords. Please wait 15 minutes and try again.');
  // Counted before the slow check, so that many tries at once don't slip through.
  addresses.delete(email);
  addresses.set(email, [...recent, now]);
  if (!(await passwordMatches(password, hash, service.passwordCost))) return false;
  addresses.delete(email);
  return true;
};
