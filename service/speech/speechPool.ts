import { type BillingOwner, type Pool, poolFor } from '../ai/credits.ts';
import type { Service } from '../service.ts';

const isActive = ({ db }: Service, companyId: number | null) =>
  db.value<string | undefined>('SELECT status FROM companies WHERE id = ?', companyId) === 'active';

/** Who pays for dictation; nothing when the named company doesn't, or no longer. */
export const speechPool = (
  service: Service,
  accountId: number,
  wanted: BillingOwner,
  companyId: string | null | undefined,
): Pool | undefined => {
  const pool = poolFor(service, accountId, wanted);
  if (wanted !== 'company') return pool;
  const isNamed = !companyId || companyId === String(pool.companyId);
  return pool.owner === 'company' && isNamed && isActive(service, pool.companyId) ? pool : undefined;
};
