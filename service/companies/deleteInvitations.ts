import type { Condition } from '../http/listRows.ts';
import type { Service } from '../service.ts';

/**
 * Of several invitations only the first is mailed: whoever has no account yet hears of the others by its link. So it
 * leads on to one of them.
 */
export const deleteInvitations = ({ db }: Service, [which, ...values]: Condition): void =>
  db.transaction(() => {
    db.change(`UPDATE invitations SET status = 'WITHDRAWN' WHERE ${which}`, ...values);
    db.change(
      `UPDATE mail_links SET invitation_id = coalesce(
          (SELECT max(i.id) FROM invitations i JOIN invitations gone USING (email)
            WHERE gone.id = invitation_id AND i.status = 'PENDING'),
          invitation_id)
        WHERE invitation_id IN (SELECT id FROM invitations WHERE ${which})`,
      ...values,
    );
    db.change(`DELETE FROM invitations WHERE ${which}`, ...values);
  });
