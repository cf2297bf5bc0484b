import { type Service, timeText } from '../service.ts';
import { revokeSignIns } from './signIns.ts';

/** Closed until somebody restores it; nothing of it is lost. */
export const suspendAccount = (service: Service, id: number): void =>
  service.db.transaction(() => {
    service.db.update('accounts', id, { suspended_at: timeText(service.now()) });
    revokeSignIns(service, id, 'all');
  });
