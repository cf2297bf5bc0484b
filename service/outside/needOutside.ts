import { notConfigured } from '../problem.ts';
import type { Service } from '../service.ts';
import type { EntryName, OutsideSettings } from './outsideSettings.ts';
import { LABELS } from './readOutside.ts';

/**
 * As `outside.need`, for what anybody may ask for. Which file is missing what is only for who can write it: administrators,
 * and everybody where the service runs on the user's own computer.
 */
export const needOutside = <Name extends Exclude<EntryName, 'mail'>>(
  service: Service,
  name: Name,
  accountId?: number,
): OutsideSettings[Name] => {
  const { db, outside, publicUrl } = service;
  const isAdmin = () =>
    db.value<number>(
      "SELECT count(*) FROM accounts WHERE id = ? AND roles LIKE '%ROLE_ADMIN%'",
      accountId ?? null,
    ) > 0;
  if (publicUrl && !outside.find(name) && !isAdmin())
    throw notConfigured(`${LABELS[name]} is not set up on this server.`);
  return outside.need(name);
};
