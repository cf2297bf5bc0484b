/** Texts that administrators write once and send to all users, or to some. */
import { createHash, timingSafeEqual } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { z } from 'zod';
import { collection } from '../http/collection.ts';
import { pathId } from '../http/queryValues.ts';
import { readBody, textBetween } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { admin, adminLarge, type Route, type SignedInCall } from '../http/route.ts';
import { requireSeen, type Versioned } from '../http/versions.ts';
import { forbidden, invalid, notConfigured, notFound } from '../problem.ts';
import type { Service } from '../service.ts';
import { recipients, recipientsOf } from './recipients.ts';
import { sendToMany } from './sendMail.ts';

interface TemplateRow extends Versioned {
  id: number;
  name: string;
  value: string;
  created_at: string;
}

const templateRecord = (row: TemplateRow) => ({
  id: row.id,
  name: row.name,
  value: row.value,
  ...recordTimes(row),
});

/** The windows give up after 30 s. What has not left by then goes on leaving, and the log tells of it. */
const ANSWER_AFTER_MS = 20_000;

const hash = (text: string) => createHash('sha256').update(text).digest();

const requireKey = ({ outside }: Service, key: string) => {
  const { sendKey } = outside.need('mail');
  if (!sendKey)
    throw notConfigured('Mails to many need a key of their own: add "sendKey" to "mail" in outside.json.');
  if (!timingSafeEqual(hash(key), hash(sendKey))) throw forbidden('The secret key is wrong.');
};

const request = recipients.extend({
  secretKey: z.string().max(1000).default(''),
});

const send = async ({ service, params, body }: SignedInCall) => {
  const wanted = readBody(request, body);
  const template = service.db.one<TemplateRow>(
    'SELECT * FROM mail_templates WHERE id = ?',
    pathId(params.id),
  );
  if (!template) throw notFound('This e-mail no longer exists.');
  requireSeen(body, template, templateRecord(template));
  requireKey(service, wanted.secretKey);
  const { addresses, leftOut } = recipientsOf(service, wanted);
  if (!addresses.length) throw invalid('None of these users accepts e-mails.');
  const { convert } = await import('html-to-text');
  let sent = 0;
  const mail = {
    type: 'template',
    subject: template.name,
    text: convert(template.value),
    html: template.value,
  };
  const sending = sendToMany(service, addresses, mail, () => {
    sent += 1;
  });
  // A failure after the answer has nobody to tell.
  sending.catch(() => {});
  const timer = new AbortController();
  const late = pause(ANSWER_AFTER_MS, undefined, { signal: timer.signal, ref: false });
  late.catch(() => {});
  try {
    await Promise.race([sending, late]);
    return { sent, total: addresses.length, leftOut };
  } finally {
    timer.abort();
  }
};

export const templateRoutes: Route[] = [
  ...collection({
    path: '/secured/emails',
    table: 'mail_templates',
    read: admin,
    write: adminLarge,
    body: z.object({ name: textBetween('The name', 1, 1000), value: z.string().max(5_000_000) }),
    columns: (template) => template,
    record: templateRecord,
    search: ['name'],
    missing: 'This e-mail no longer exists.',
    firstPage: 1,
    change: 'PATCH',
  }).routes,
  admin('POST /secured/emails/:id', send),
];
