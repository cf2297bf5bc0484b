import type { Service } from '../service.ts';

export interface MaintenanceRow {
  id: number;
  scheduled_start_at: string;
  eta_minutes: number;
  message: string | null;
  status: 'scheduled' | 'completed' | 'cancelled';
  completed_at: string | null;
  created_at: string;
  updated_at: string;
}

const MINUTE_MS = 60_000;
/** Windows that nobody ends count as over after three times their expected length. */
const OVER_AFTER = 3;

const start = (row: MaintenanceRow) => Date.parse(row.scheduled_start_at);

export const maintenanceRecord = ({ now }: Service, row: MaintenanceRow) => ({
  id: row.id,
  status: row.status === 'scheduled' && start(row) <= now() ? 'active' : row.status,
  scheduledStartAt: row.scheduled_start_at,
  etaMinutes: row.eta_minutes,
  message: row.message,
});

/** The next window that users should know of, or the one that is running. */
export const currentMaintenance = (service: Service) => {
  const row = service.db
    .all<MaintenanceRow>(
      "SELECT * FROM maintenance_windows WHERE status = 'scheduled' ORDER BY scheduled_start_at",
    )
    .find((row) => start(row) + row.eta_minutes * OVER_AFTER * MINUTE_MS > service.now());
  return row ? maintenanceRecord(service, row) : null;
};

/** In whole minutes, from how long past windows really took. */
export const averageDowntime = ({ db }: Service): number => {
  const minutes = db
    .all<MaintenanceRow>(
      "SELECT * FROM maintenance_windows WHERE status = 'completed' ORDER BY id DESC LIMIT 10",
    )
    .map((row) => (Date.parse(row.completed_at!) - start(row)) / MINUTE_MS)
    .filter((length) => length > 0);
  return minutes.length ? Math.max(1, Math.round(minutes.reduce((a, b) => a + b) / minutes.length)) : 5;
};
