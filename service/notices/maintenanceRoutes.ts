import { z } from 'zod';
import { Answer, bare } from '../http/answer.ts';
import { pathId } from '../http/queryValues.ts';
import { readBody } from '../http/readBody.ts';
import { admin, type Route, user } from '../http/route.ts';
import { recipients, recipientsOf } from '../mail/recipients.ts';
import { conflict, notFound } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import {
  averageDowntime,
  currentMaintenance,
  type MaintenanceRow,
  maintenanceRecord,
} from './maintenance.ts';
import { mailMaintenance } from './maintenanceMail.ts';

const schedule = recipients.partial({ sendToAllUsers: true }).extend({
  scheduledStartAt: z.iso.datetime({ offset: true, error: 'Say when the maintenance starts.' }),
  etaMinutes: z.number().int().min(0).max(10_000).nullish(),
  message: z.string().max(1000).nullish(),
});

const find = ({ db }: Service, id: number): MaintenanceRow => {
  const row = db.one<MaintenanceRow>('SELECT * FROM maintenance_windows WHERE id = ?', id);
  if (!row) throw notFound('This maintenance window no longer exists.');
  return row;
};

/** Users are shown one window: a later one waits until those before it are over. */
const announceCurrent = (service: Service) => {
  const window = currentMaintenance(service);
  if (window) service.events.toAll('maintenance_window_scheduled', window);
};

export const maintenanceRoutes: Route[] = [
  user('GET /secured/maintenance-window/current', ({ service }) =>
    bare({ window: currentMaintenance(service) }),
  ),

  admin('GET /secured/admin/maintenance-windows', ({ service }) =>
    bare({
      windows: service.db
        .all<MaintenanceRow>('SELECT * FROM maintenance_windows ORDER BY id DESC LIMIT 50')
        // One that has begun can still be marked as done: only somebody's word ends it.
        .map((row) => ({ ...maintenanceRecord(service, row), status: row.status })),
    }),
  ),

  admin('GET /secured/admin/maintenance-windows/eta-average', ({ service }) =>
    bare({ etaMinutes: averageDowntime(service) }),
  ),

  admin('POST /secured/admin/maintenance-windows', ({ service, caller, body }) => {
    const { scheduledStartAt, etaMinutes, message, ...chosen } = readBody(schedule, body);
    const { addresses, leftOut } = recipientsOf(service, { sendToAllUsers: true, ...chosen });
    const now = timeText(service.now());
    const id = service.db.insert('maintenance_windows', {
      scheduled_start_at: timeText(Date.parse(scheduledStartAt)),
      eta_minutes: etaMinutes || averageDowntime(service),
      message: message || null,
      created_at: now,
      updated_at: now,
    });
    const row = find(service, id);
    announceCurrent(service);
    const mails = mailMaintenance(service, addresses, row, caller.accountId)
      ? { total: addresses.length, leftOut }
      : null;
    return new Answer(201, { data: maintenanceRecord(service, row), mails });
  }),

  admin('POST /secured/admin/maintenance-windows/:id/complete', ({ service, params }) => {
    const { id, status } = find(service, pathId(params.id));
    if (status !== 'scheduled') throw conflict('This maintenance window is over already.');
    const now = timeText(service.now());
    service.db.update('maintenance_windows', id, { status: 'completed', completed_at: now, updated_at: now });
    service.events.toAll('maintenance_window_completed', { id });
    announceCurrent(service);
    return { id };
  }),

  admin('DELETE /secured/admin/maintenance-windows/:id', ({ service, params }) => {
    const { id, status } = find(service, pathId(params.id));
    service.db.change('DELETE FROM maintenance_windows WHERE id = ?', id);
    if (status !== 'scheduled') return { id };
    service.events.toAll('maintenance_window_cancelled', { id });
    announceCurrent(service);
    return { id };
  }),

  admin('POST /secured/admin/maintenance-windows/force-clear', ({ service }) => {
    const cancelled = service.db.all<{ id: number }>(
      "UPDATE maintenance_windows SET status = 'cancelled' WHERE status = 'scheduled' RETURNING id",
    );
    // Without an id: a banner may hang whose window is long gone.
    service.events.toAll('maintenance_window_cancelled', {});
    return bare({ cancelled: cancelled.length });
  }),
];
