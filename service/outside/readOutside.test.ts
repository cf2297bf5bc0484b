import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createOutside } from './readOutside.ts';

const dataDir = mkdtempSync(join(tmpdir(), 'outside-'));
const file = join(dataDir, 'outside.json');
afterAll(() => rmSync(dataDir, { recursive: true }));

const ai = { address: 'http://127.0.0.1:9/v1/', key: 'secret-key', rapid: 'small' };

test('what is written into the file counts at once, and only its owner can read it then', () => {
  const outside = createOutside({ dataDir, env: {} });
  expect(outside.find('ai')).toBeUndefined();
  expect(() => outside.need('ai')).toThrow(`AI is not set up on this server: add "ai" to ${file}.`);

  writeFileSync(file, `\uFEFF${JSON.stringify({ ai })}`, { mode: 0o644 });
  expect(outside.need('ai')).toEqual({ ...ai, address: 'http://127.0.0.1:9/v1', balanced: 'small' });
  expect(outside.find('speech')).toBeUndefined();
  if (process.platform !== 'win32') expect(statSync(file).mode & 0o777).toBe(0o600);
});

test('the environment holds over the file, field by field', () => {
  writeFileSync(file, JSON.stringify({ ai }));
  const env = {
    ZQ_AI_BALANCED: 'large',
    ZQ_MAIL_HOST: 'mail.example.org',
    ZQ_MAIL_PORT: '465',
    ZQ_MAIL_SECURE: 'true',
    ZQ_MAIL_FROM: 'us@example.org',
    ZQ_GOOGLE_CLIENT_ID: 'only this',
  };
  const outside = createOutside({ dataDir, env });
  expect(outside.find('ai')).toMatchObject({ rapid: 'small', balanced: 'large' });
  expect(outside.find('mail')).toEqual({
    host: 'mail.example.org',
    port: 465,
    secure: true,
    from: 'us@example.org',
    mustActivate: false,
  });
  expect(() => outside.need('google')).toThrow('"google.clientSecret"');
});

test('what has a mistake in it counts as written all the same', () => {
  const outside = createOutside({ dataDir, env: {} });
  const isWritten = (text: string) => {
    writeFileSync(file, text);
    return [outside.isWritten('mail'), outside.find('mail')];
  };
  expect(isWritten('{}')).toEqual([false, undefined]);
  expect(isWritten('{"mail": {"host": 7}}')).toEqual([true, undefined]);
  expect(isWritten('{"mail": {"host": ')).toEqual([true, undefined]);
});

test('a damaged entry is named, but never quoted', () => {
  const outside = createOutside({ dataDir, env: {} });
  writeFileSync(file, `{"ai": {"key": "secret-key" "rapid"`);
  expect(() => outside.need('ai')).toThrow(`AI is not set up: ${file} is not readable JSON.`);
  writeFileSync(file, JSON.stringify({ ai: { ...ai, address: 'file:///secret-key' } }));
  expect(() => outside.need('ai')).toThrow(`"ai.address" in ${file} is missing or not valid.`);
});
