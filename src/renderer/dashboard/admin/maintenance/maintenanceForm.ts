import dayjs from 'dayjs';

export interface MaintenanceForm {
  /** The start as a field for a local date and time has it. */
  start: string;
  /** Digits only. */
  eta: string;
  message: string;
}

const LEAD_MINUTES = 30;
export const USUAL_MINUTES = 5;

export const newMaintenance = (): MaintenanceForm => ({
  start: dayjs().add(LEAD_MINUTES, 'minute').format('YYYY-MM-DDTHH:mm'),
  eta: String(USUAL_MINUTES),
  message: '',
});

export const minutesIn = (typed: string): string => typed.replace(/\D/g, '').slice(0, 3);

/** Throws when the start is none. */
export const scheduleOf = ({ start, eta, message }: MaintenanceForm) => ({
  scheduledStartAt: new Date(start).toISOString(),
  etaMinutes: eta ? Number(eta) : null,
  message: message.trim() || null,
});
