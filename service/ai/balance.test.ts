/** What is spent and what is listed agree, whatever happens to the runs. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '../testing/client.ts';
import { type ModelEndpoint, startModelEndpoint } from '../testing/modelEndpoint.ts';
import { type SpeechEndpoint, startSpeechEndpoint } from '../testing/speechEndpoint.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let model: ModelEndpoint;
let recogniser: SpeechEndpoint;
let service: TestService;

/** What the text of a run asks the endpoints to do. */
type Fate = 'answered' | 'failed' | 'cancelled';
/** Hangs up, once the run that is to be cancelled has come as far as the endpoint. */
let hangUp = () => {};
/** A busy computer takes a while to hear of it. */
const HEARD_WITHIN_MS = 2000;

beforeAll(async () => {
  model = await startModelEndpoint((_, { messages }) => {
    const asked = JSON.stringify(messages);
    if (asked.includes('failed')) return { status: 500 };
    const content = 'word '.repeat(1 + (asked.length % 40));
    if (!asked.includes('cancelled')) return content;
    hangUp();
    return { content, delayMs: HEARD_WITHIN_MS };
  });
  recogniser = await startSpeechEndpoint(async ({ wav }) => {
    // The first sample says it.
    if (wav[44] === 1) return 500;
    if (wav[44] === 2) {
      hangUp();
      await new Promise((resolve) => setTimeout(resolve, HEARD_WITHIN_MS));
    }
    return 'hello world';
  });
  service = await startTestService({
    outside: { ...model.outside, ...recogniser.outside },
    charges: true,
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
});
afterAll(async () => {
  await service.stop();
  await Promise.all([model.stop(), recogniser.stop()]);
});

let recordings = 0;
const recording = (fate: Fate) => {
  recordings += 1;
  const wav = Buffer.alloc(44 + 48_000, 7);
  wav.write('RIFF    WAVEfmt ', 0, 'latin1');
  wav.writeUInt16LE(1, 20);
  wav.writeUInt16LE(1, 22);
  wav.writeUInt32LE(24_000, 24);
  wav.writeUInt16LE(16, 34);
  wav[44] = { answered: 0, failed: 1, cancelled: 2 }[fate];
  wav.writeUInt32LE(recordings, 48);
  return new Uint8Array(wav);
};

const send = async (client: Client, path: string, body: BodyInit, headers: object, fate: Fate) => {
  const abort = new AbortController();
  if (fate === 'cancelled') hangUp = () => abort.abort();
  const answer = fetch(`${service.url}/api/v1${path}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${client.accessToken}`, ...headers },
    body,
    signal: abort.signal,
  });
  await answer.then((reply) => reply.text()).catch(() => {});
};

const run = (client: Client, index: number, fate: Fate) => {
  const billingType = index % 5 < 2 ? 'company' : 'user';
  const json = { 'content-type': 'application/json' };
  if (index % 3 === 0) {
    const headers = { 'content-type': 'application/octet-stream', 'x-speech-credit-owner': billingType };
    return send(client, '/secured/whisper/transcribe', recording(fate), headers, fate);
  }
  const body =
    index % 3 === 1
      ? { command: `${fate} ${'x'.repeat(index)}`, content: 'text', billingType }
      : { message: `${fate} ${'x'.repeat(index)}`, content: 'text', billingType };
  const path = index % 3 === 1 ? '/secured/ai/run-command' : '/secured/ai/chat';
  return send(client, path, JSON.stringify(body), json, fate);
};

const sum = (rows: { spent: number | null }[]) => rows.reduce((total, { spent }) => total + (spent ?? 0), 0);

test('after 200 mixed runs from two windows at once every balance is its start less the listed costs', async () => {
  const { db } = service.service;
  const first = await service.signUp('ann');
  const second = await service.signIn(first.email);
  const root = await service.signIn('root@example.org');
  await root.post('/secured/admin/companies', { name: 'Acme', company_admin_user_id: first.id });
  const { companyId } = (await first.get(`/secured/users/${first.id}`)).data;
  // The company's speech credits run out on the way.
  db.change('UPDATE accounts SET ai_credits = 500, ai_speech_credits = 50 WHERE id = ?', first.id);
  db.change('UPDATE companies SET ai_credits = 400, ai_speech_credits = 2.5 WHERE id = ?', companyId);

  const paths = {
    user: `/secured/users/${first.id}/credits`,
    company: `/secured/companies/${companyId}/credits`,
  };
  const started = {
    user: { aiCredits: 500, aiSpeechCredits: 50 },
    company: { aiCredits: 400, aiSpeechCredits: 2.5 },
  };
  const spent = (owner: string, column: string) =>
    sum(db.all(`SELECT ${column} AS spent FROM ai_usage WHERE billing_owner = ?`, owner));
  const check = async () => {
    for (const owner of ['user', 'company'] as const) {
      for (const [balance, column] of [
        ['aiCredits', 'ai_credits_consumed'],
        ['aiSpeechCredits', 'ai_speech_credits_consumed'],
      ] as const) {
        // The other window may spend while the balance is on its way: then both are read again.
        let listed: number;
        let left: number;
        do {
          listed = spent(owner, column);
          left = (await first.get(paths[owner])).data[balance];
        } while (listed !== spent(owner, column));
        expect(left, `${owner} ${balance}`).toBeCloseTo(started[owner][balance] - listed, 6);
      }
    }
  };

  const window = async (client: Client, offset: number) => {
    for (let index = offset; index < 200; index += 2) {
      const fate = index % 10 === 4 ? 'failed' : index % 10 === 7 ? 'cancelled' : 'answered';
      await run(client, index, fate);
      if (index % 20 < 2) await check();
    }
  };
  await Promise.all([window(first, 0), window(second, 1)]);
  const listed = (status: string) =>
    db.value<number>('SELECT count(*) FROM ai_usage WHERE status = ?', status);
  await expect.poll(() => listed('cancelled')).toBe(20);
  await check();
  expect(listed('failed')).toBe(20);
  expect((await first.get(paths.company)).data.aiSpeechCredits).toBe(0);
  // Whoever has not paid is not listed either.
  const unpaid = `SELECT count(*) FROM ai_usage WHERE status <> 'completed'
    AND coalesce(ai_credits_consumed, ai_speech_credits_consumed) IS NOT NULL`;
  expect(db.value(unpaid)).toBe(0);
});
