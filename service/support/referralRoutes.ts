import { pageOf } from '../http/answer.ts';
import { type Route, user } from '../http/route.ts';
import { notConfigured, notFound } from '../problem.ts';

/** A referral is a mail, and this server sends none: there can be no rows. */
export const referralRoutes: Route[] = [
  user('GET /secured/referrals', () => pageOf({ rows: [], total: 0 }, (row) => row)),
  user('POST /secured/referrals', () => {
    throw notConfigured('This server sends no mail, so it cannot invite a friend.');
  }),
  user('DELETE /secured/referrals/:id', () => {
    throw notFound('This invitation no longer exists.');
  }),
];
