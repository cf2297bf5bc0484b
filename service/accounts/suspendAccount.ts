import { type Service, timeText } from '../service.ts';
import { revokeSignIns } from './signIns.ts';

/** Closed until somebody restores it; nothing of it is lost. */
export const suspendAccount = (service: Service, id: number): void =>
  service.db.transaction(() => {
    service.db.change('UPDATE accounts SET suspended_at = ? WHERE id = ?', timeText(service.now()), id);
    revokeSignIns(service, id, 'all');
  });
