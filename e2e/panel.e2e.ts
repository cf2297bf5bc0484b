import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Display, startDisplay } from './harness/display.ts';
import { type Panel, startPanel } from './harness/panel.ts';
import { startProgram } from './harness/program.ts';

let display: Display;
let panel: Panel;

beforeAll(async () => {
  display = await startDisplay();
  panel = await startPanel();
});
afterAll(async () => {
  panel.stop();
  await display.stop();
});

test('the panel shows what a page says, and an icon whose menu ends the program', async () => {
  const program = await startProgram({ display, env: panel.env });
  const page = await program.page('dashboard');
  await page.evaluate(() => void new Notification('Snippet', { body: 'Done' }));
  await expect.poll(() => panel.notices.splice(0)).toEqual([['Snippet', 'Done']]);
  // A browser's own would have buttons that lead to the browser.
  expect(panel.clickNotice).toThrow('nothing to click');
  expect((await panel.menu()).map(({ label }) => label)).toContain('Open Tandrivel Raradi');
  await panel.press('Quit');
  expect(await program.ended).toBe(0);
  await program.stop();
});

test('a click on a notice reaches the program', async () => {
  Object.assign(process.env, panel.env);
  const { Notification } = await import('../desktop/notification.ts');
  const notice = new Notification({ title: 'Off', body: 'Type <b> & see' });
  const clicked = new Promise((resolve) => notice.once('click', resolve));
  const shown = new Promise((resolve) => notice.once('show', resolve));
  notice.show();
  await shown;
  panel.clickNotice();
  await clicked;
  expect(panel.notices).toEqual([['Off', 'Type &lt;b&gt; &amp; see']]);
});

test('a click counts also when the menu has been renewed since it was drawn', async () => {
  Object.assign(process.env, panel.env);
  const { findTray, Tray } = await import('../desktop/tray.ts');
  const { Menu } = await import('../desktop/menu.ts');
  await findTray();
  const tray = new Tray(join(import.meta.dirname, '..', 'assets', 'icons', '32x32.png'));
  const pressed: string[] = [];
  const show = (name: string) =>
    tray.setContextMenu(Menu.buildFromTemplate([{ label: name, click: () => pressed.push(name) }]));
  show('old');
  await expect.poll(async () => (await panel.menu()).map(({ label }) => label)).toEqual(['old']);
  const [drawn] = await panel.menu();
  show('new');
  show('newer');
  await panel.pressItem(drawn!);
  await panel.press('newer');
  expect(pressed).toEqual(['old', 'newer']);
  tray.destroy();
});
