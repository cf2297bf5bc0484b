import { accountRow, rolesOf } from '../accounts/accountRecord.ts';
import { forbidden } from '../problem.ts';
import type { Service } from '../service.ts';
import type { Caller } from './route.ts';

/** Read at each call: a token outlives the role that it was given with. */
export const requireAdmin = (service: Service, { accountId }: Caller): void => {
  if (!rolesOf(accountRow(service, accountId)).includes('ROLE_ADMIN'))
    throw forbidden('Only administrators can do this.');
};
