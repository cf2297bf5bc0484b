import { htmlLetter, textLetter } from '../mail/letter.ts';
import { sendToMany } from '../mail/sendMail.ts';
import type { Service } from '../service.ts';
import type { MaintenanceRow } from './maintenance.ts';

/** Nobody waits for it: the users' open programs have been told already, and the log has what became of each mail. */
export const mailMaintenance = (
  service: Service,
  addresses: readonly string[],
  row: MaintenanceRow,
): void => {
  if (!addresses.length || !service.outside.find('mail')) return;
  // The service doesn't know where its users live.
  const start = `${row.scheduled_start_at.slice(0, 16).replace('T', ' at ')} UTC`;
  const letter = {
    to: '',
    type: 'maintenance',
    subject: 'Tandrivel Raradi: planned maintenance',
    text: [
      `On ${start} the service restarts. This should take about ${row.eta_minutes} minutes.`,
      'Your snippets keep expanding meanwhile, and what you have written is kept.',
      ...(row.message ? [row.message] : []),
    ],
  };
  const mail = {
    type: letter.type,
    subject: letter.subject,
    text: textLetter(letter),
    html: htmlLetter(letter),
  };
  sendToMany(service, addresses, mail).catch(() => {});
};
