/** What is switched on and counted while the server is away. */
import { expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { waitForExpansion } from '../harness/newcomer.ts';
import { client, panel, program, server, start, startIn, TEXT, tryWay } from '../harness/unsureServer.ts';

test('switched off in the last run, it is switched on by the tray, and stays on when the server is back', async () => {
  const page = await startIn('inline');
  const control = page.getByRole('switch', { name: 'Activate Tandrivel Raradi' });
  await control.click();
  await pause(2500);
  await program!.stop();
  await server.be('refused');
  const dashboard = await (await start('--hidden')).page('dashboard');
  await dashboard.getByText('Waiting for the server').waitFor();
  await expect.poll(() => panel.tooltip()).toContain('OFF');
  await panel.press('Turn on Tandrivel Raradi');
  await pause(1000);
  expect(await tryWay('a typed trigger')).toBe(`Hi ${TEXT}`);
  await server.be('reachable');
  await dashboard.reload();
  await waitForExpansion(dashboard);
}, 120_000);

test('what expands while the server is away, with the window hidden, is counted once it is back', async () => {
  const count = async () => {
    const { body } = await client.get(`/secured/statistics/${client.id}`);
    return JSON.stringify(body);
  };
  await server.be('reachable');
  await client.patch(`/secured/users/${client.id}`, { triggersState: { activationMode: 'inline' } });
  const lastRun = await start();
  await waitForExpansion(await lastRun.page('dashboard'));
  await pause(2500);
  await lastRun.stop();
  const before = await count();
  await server.be('refused');
  const { log, page } = await start('--hidden');
  expect(await waitUntil(() => log().includes('armed as in the last run'), 50, 20_000)).toBe(true);
  await (await page('dashboard')).getByText('Waiting for the server').waitFor();
  expect(await tryWay('a typed trigger')).toBe(`Hi ${TEXT}`);
  await pause(5000);
  expect(await tryWay('quick access')).toBe(`Hi ${TEXT}`);
  expect(await count().catch(() => before)).toBe(before);
  await server.be('reachable');
  await expect.poll(count, { timeout: 60_000 }).not.toBe(before);
}, 120_000);

test('the library shows what this computer has when one comes back to it, and lists load by themselves afterwards', async () => {
  const page = await startIn('inline');
  const goTo = async (path: string) => {
    await page.evaluate((hash) => {
      window.location.hash = hash;
    }, path);
  };
  await goTo('#/triggers');
  await page.getByRole('heading', { name: 'Activation' }).first().waitFor();
  await server.be('refused');
  await goTo('#/manage-resources');
  const names = page.getByRole('grid').getByRole('row');
  await names.filter({ hasText: 'Letter end' }).waitFor();
  await page.getByText('These are the snippets from before').waitFor();
  await page
    .getByPlaceholder(/Search/)
    .first()
    .fill('bye');
  await names.filter({ hasText: 'Letter end' }).waitFor({ state: 'detached' });
  await names.filter({ hasText: 'Bye' }).waitFor();

  const failure = page.getByRole('alert').getByRole('button', { name: 'Reload' });
  for (const path of ['#/teams', '#/resource-center', '#/customer-support']) {
    await server.be('refused');
    await goTo(path);
    await failure.first().waitFor();
    await server.be('reachable');
    await failure.first().waitFor({ state: 'detached', timeout: 20_000 });
  }
  await server.be('refused');
  await goTo('#/manage-resources');
  await page.getByText('These are the snippets from before').waitFor();
  await server.be('reachable');
  await page.getByText('These are the snippets from before').waitFor({ state: 'detached', timeout: 20_000 });
}, 180_000);
