import { announce } from '../events/announce.ts';
import type { Row } from '../openDatabase.ts';
import type { Service } from '../service.ts';
import { accountRow } from './accountRecord.ts';

/**
 * For whatever a person changes, so that the account's computers hear of it. What the service notes by itself, such as
 * counters, goes to the table directly: the reading that follows would else raise the next event.
 */
export const changeAccount = (service: Service, id: number, changes: Row): void => {
  const known = new Map<string, unknown>(Object.entries(accountRow(service, id)));
  service.db.update('accounts', id, changes);
  const isNew = ([column, value]: [string, unknown]) =>
    column !== 'updated_at' && known.get(column) !== (typeof value === 'boolean' ? Number(value) : value);
  if (Object.entries(changes).some(isNew)) announce(service, 'account_updated', [id]);
};
