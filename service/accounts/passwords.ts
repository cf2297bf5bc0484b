import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';
import { createTurns } from '../http/turns.ts';

/** What guessing a password costs, and each sign-in as well. */
export const PASSWORD_COST = 2 ** 15;
const KEY_LENGTH = 32;

/** Of the four threads that Node has for slow work one stays free: without it no session is renewed or begun. */
const turns = createTurns({ atOnce: 3, waiting: Number.POSITIVE_INFINITY });

const derive = (password: string, salt: Buffer, cost: number) =>
  turns.run(
    'all',
    () =>
      new Promise<Buffer>((resolve, reject) => {
        const options: ScryptOptions = { N: cost, r: 8, p: 1, maxmem: 256 * cost * 8 };
        scrypt(password.normalize('NFC'), salt, KEY_LENGTH, options, (error, key) =>
          error ? reject(error) : resolve(key),
        );
      }),
  );

/** The cost stands in the hash, so that it can rise without locking anybody out. */
export const hashPassword = async (password: string, cost: number): Promise<string> => {
  const salt = randomBytes(16);
  const key = await derive(password, salt, cost);
  return ['scrypt', cost, salt.toString('base64'), key.toString('base64')].join('$');
};

/** Takes as long for an account that doesn't exist, so that the time tells nobody who has one. */
export const passwordMatches = async (
  password: string,
  hash: string | null | undefined,
  usualCost = PASSWORD_COST,
): Promise<boolean> => {
  const [, cost, salt, key] = (hash ?? `scrypt$${usualCost}$$`).split('$');
  const expected = Buffer.from(key ?? '', 'base64');
  const actual = await derive(password, Buffer.from(salt ?? '', 'base64'), Number(cost));
  return expected.length === actual.length && timingSafeEqual(expected, actual);
};
