import { mkdtempSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { type Browser, chromium } from 'playwright-core';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { removeFolder } from './harness/removeFolder.ts';
import { SPARING } from './harness/sparingBrowser.ts';

/** The dashboard's page in a browser, built for an analytics service that listens here. */
const folder = mkdtempSync(join(tmpdir(), 'telemetry-'));
let analytics: Server;
let browser: Browser;
let reports: string[] = [];

const readable = (body: Buffer): string =>
  body[0] === 0x1f && body[1] === 0x8b ? gunzipSync(body).toString() : body.toString();

const buildPages = async (name: string, projectKey: string) => {
  process.env.VITE_TELEMETRY_KEY = projectKey;
  process.env.VITE_TELEMETRY_ENDPOINT = `http://127.0.0.1:${(analytics.address() as AddressInfo).port}`;
  const configFile = join(import.meta.dirname, '..', 'vite.config.ts');
  await build({ configFile, logLevel: 'error', build: { outDir: join(folder, name) } });
  return `file://${join(folder, name)}/dashboard/index.html#/teams/12`;
};

beforeAll(async () => {
  analytics = createServer(async (request, response) => {
    const parts: Buffer[] = [];
    for await (const part of request) parts.push(part);
    reports.push(readable(Buffer.concat(parts)));
    response.writeHead(200, { 'access-control-allow-origin': '*' }).end('{}');
  });
  await new Promise<void>((resolve) => analytics.listen(0, '127.0.0.1', resolve));
  const args = ['--allow-file-access-from-files', ...SPARING];
  browser = await chromium.launch({
    executablePath: '/usr/bin/chromium',
    args,
    chromiumSandbox: process.getuid?.() !== 0,
  });
});
afterAll(async () => {
  await browser.close();
  analytics.close();
  removeFolder(folder);
});

/** Answers the addresses outside the program that a visit of the page has called. */
const visit = async (address: string, consent: string | null) => {
  const context = await browser.newContext();
  const called: string[] = [];
  context.on('request', (request) => {
    if (!/^(file|data|blob|about):/.test(request.url())) called.push(request.url());
  });
  const page = await context.newPage();
  await page.addInitScript((answer) => {
    if (location.protocol !== 'file:') return;
    localStorage.setItem('accessToken', 'secret-token');
    if (answer) localStorage.setItem('telemetryConsent', answer);
  }, consent);
  reports = [];
  await page.goto(address);
  // The library is loaded behind the page; leaving it is reported in any case.
  await page.waitForTimeout(1500);
  await page.goto('about:blank');
  await page.waitForTimeout(1000);
  await context.close();
  return called;
};

test('without a project key, or after a refusal, nothing is reported', async () => {
  expect(await visit(await buildPages('unconfigured', ''), 'granted')).toEqual([]);
  expect(await visit(await buildPages('configured', 'phc_test'), 'denied')).toEqual([]);
  expect(reports).toEqual([]);
});

test('a report tells neither where the program lies nor who is signed in', async () => {
  await visit(await buildPages('configured', 'phc_test'), 'granted');
  expect(reports.join()).toContain('"/teams/:id"');
  for (const secret of ['file://', folder, 'secret-token', '/teams/12']) {
    expect(reports.join()).not.toContain(secret);
  }
});
