import { z } from 'zod';
import { accountRow } from '../accounts/accountRecord.ts';
import { requireConfirmed } from '../accounts/confirmAddress.ts';
import { created, pageOf } from '../http/answer.ts';
import { listRows } from '../http/listRows.ts';
import { pathId } from '../http/queryValues.ts';
import { emailAddress, readBody } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { type Route, user } from '../http/route.ts';
import { inviteTexts } from '../mail/inviteTexts.ts';
import { languageFor } from '../mail/languageFor.ts';
import { quotedName } from '../mail/letter.ts';
import { wasJustMailed } from '../mail/mailLog.ts';
import { sendMail } from '../mail/sendMail.ts';
import { conflict, invalid, notConfigured, notFound } from '../problem.ts';
import { type Service, timeText } from '../service.ts';

interface ReferralRow {
  id: number;
  friend_email: string;
  /** The friend has an account by now. */
  joined: number;
  created_at: string;
  updated_at: string;
}

const COLUMNS = 'r.*, EXISTS (SELECT 1 FROM accounts a WHERE a.email = r.friend_email) AS joined';

const record = (row: ReferralRow) => ({
  id: row.id,
  friendEmail: row.friend_email,
  status: row.joined ? 'IN_PROGRESS' : 'PENDING',
  ...recordTimes(row),
});

const mailFriend = (service: Service, friendEmail: string, senderId: number) => {
  const name = quotedName(accountRow(service, senderId).full_name);
  const texts = inviteTexts(languageFor(service, friendEmail, senderId)).referral;
  return sendMail(service, {
    to: friendEmail,
    type: 'referral',
    subject: texts.subject(name),
    text: [texts.text(name), texts.how(friendEmail)],
    note: texts.note,
  });
};

export const referralRoutes: Route[] = [
  user('GET /secured/referrals', ({ service, caller, query }) =>
    pageOf(
      listRows<ReferralRow>(
        service.db,
        {
          columns: COLUMNS,
          from: 'referrals r',
          id: 'r.id',
          where: [['r.user_id = ?', caller.accountId]],
          search: ['r.friend_email'],
          orderBy: { created_at: 'r.created_at' },
          firstPage: 1,
        },
        query,
      ),
      record,
    ),
  ),

  user('POST /secured/referrals', async ({ service, caller, body }) => {
    const { db } = service;
    if (!service.outside.find('mail'))
      throw notConfigured('This server sends no mail, so it cannot invite a friend.');
    requireConfirmed(service, caller);
    const { friendEmail } = readBody(z.object({ friendEmail: emailAddress }), body);
    if (db.value<number>('SELECT count(*) FROM accounts WHERE email = ?', friendEmail))
      throw invalid('This person has an account already.');
    const now = timeText(service.now());
    const id = db.transaction(() => {
      const mine = 'SELECT count(*) FROM referrals WHERE user_id = ? AND friend_email = ?';
      if (db.value<number>(mine, caller.accountId, friendEmail))
        throw conflict('You have invited this person already.');
      return db.insert('referrals', {
        user_id: caller.accountId,
        friend_email: friendEmail,
        created_at: now,
        updated_at: now,
      });
    });
    try {
      if (!wasJustMailed(service, friendEmail, 'referral'))
        await mailFriend(service, friendEmail, caller.accountId);
    } catch (error) {
      db.change('DELETE FROM referrals WHERE id = ?', id);
      throw error;
    }
    return created(record(db.one<ReferralRow>(`SELECT ${COLUMNS} FROM referrals r WHERE id = ?`, id)!));
  }),

  user('DELETE /secured/referrals/:id', ({ service, caller, params }) => {
    const id = pathId(params.id);
    if (!service.db.change('DELETE FROM referrals WHERE id = ? AND user_id = ?', id, caller.accountId))
      throw notFound('This invitation no longer exists.');
    return { id };
  }),
];
