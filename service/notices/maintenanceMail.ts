import { languageIn } from '../mail/accountTexts.ts';
import { inviteTexts } from '../mail/inviteTexts.ts';
import { languageFor } from '../mail/languageFor.ts';
import { htmlLetter, textLetter } from '../mail/letter.ts';
import { sendToMany } from '../mail/sendMail.ts';
import type { Service } from '../service.ts';
import type { MaintenanceRow } from './maintenance.ts';

const letterIn = (language: string, row: MaintenanceRow) => {
  const { maintenance } = inviteTexts(language);
  // The service doesn't know where its users live.
  const time = new Date(row.scheduled_start_at).toLocaleString(language, {
    dateStyle: 'long',
    timeStyle: 'short',
    timeZone: 'UTC',
  });
  return {
    to: '',
    type: 'maintenance',
    subject: maintenance.subject,
    text: [
      maintenance.when(`${time} UTC`, row.eta_minutes),
      maintenance.meanwhile,
      ...(row.message ? [row.message] : []),
    ],
  };
};

/**
 * Nobody waits for it: the users' open programs have been told already, and the log has what became of each mail.
 * Whoever has chosen no language gets the administrator's. Answers whether this server sends mail at all.
 */
export const mailMaintenance = (
  service: Service,
  addresses: readonly string[],
  row: MaintenanceRow,
  administratorId: number,
): boolean => {
  if (!service.outside.find('mail')) return false;
  const groups = Map.groupBy(addresses, (email) => languageIn(languageFor(service, email, administratorId)));
  for (const [language, group] of groups) {
    const letter = letterIn(language, row);
    const mail = {
      type: letter.type,
      subject: letter.subject,
      text: textLetter(letter),
      html: htmlLetter(letter),
    };
    sendToMany(service, group, mail).catch(() => {});
  }
  return true;
};
