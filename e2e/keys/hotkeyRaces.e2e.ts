/** What the user does right after a hotkey, while its snippet or window is on the way: here milliseconds count. */
import { afterAll, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { freezeFront, hangTimes } from '../harness/freeze.ts';
import {
  HOTKEY,
  PREVIEW,
  QUICK,
  startHotkeyDesk,
  TEXTS,
  THROTTLE_MS,
  textIn,
} from '../harness/hotkeyDesk.ts';
import { openRealKeys } from '../harness/realKeys.ts';
import { typeText } from '../harness/typist.ts';

const desk = await startHotkeyDesk();
const { display, program, browser, targets, other, inFront, press, chooseAddress } = desk;
afterAll(desk.stop);

/** Until the program has read the word, whatever is typed belongs to it. */
const copying = () =>
  browser.page.evaluateHandle(() => ({
    copied: new Promise<void>((done) => addEventListener('copy', () => done(), { once: true })),
  }));

const HANGS = hangTimes([100, 250, 500, 900, 1500, 3000]);

/** Right after the hotkey, at several moments of the snippet's way. */
const MOMENTS = [0, 40, 80, 120, 180, 250];

test('who changes windows meanwhile finds nothing in the other one', async () => {
  const { textarea, terminal } = targets;
  for (const ms of MOMENTS) {
    await terminal.focus();
    await textarea.focus();
    await typeText(display, 'Hello, sig', 300);
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    await pause(ms);
    await terminal.bringToFront();
    await pause(600);
    expect(await terminal.text()).toBe('');
    expect(['Hello, sig', `Hello, ${TEXTS.sig}`]).toContain(await textarea.text());
  }
}, 60_000);

test('who types on meanwhile loses nothing', async () => {
  const { textarea } = targets;
  for (const ms of MOMENTS) {
    await textarea.focus();
    await typeText(display, 'Hello, sig', 300);
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    await pause(ms);
    await typeText(display, ' and more', 200);
    await pause(700);
    const text = await textarea.text();
    expect(['Hello, sig and more', `Hello, ${TEXTS.sig} and more`]).toContain(text);
  }
}, 60_000);

test('what is copied meanwhile stays, and a second press does no harm', async () => {
  const { textarea } = targets;
  for (const ms of MOMENTS) {
    await other.copy({ text: 'before' });
    await textarea.focus();
    await typeText(display, 'Hello, sig', 300);
    await pause(THROTTLE_MS);
    // Two programs that copy in the same millisecond: there one of them always loses.
    const word = await copying();
    await press(HOTKEY);
    await word.evaluate(({ copied }) => copied);
    await pause(ms);
    await press(HOTKEY);
    await other.copy({ text: `copied ${ms}` });
    await pause(1600);
    expect((await other.read()).text).toBe(`copied ${ms}`);
    expect(['Hello, sig', `Hello, ${TEXTS.sig}`]).toContain(await textarea.text());
  }
}, 60_000);

test(
  'an application that hangs at the hotkey gets its snippet later, or keeps the word',
  async () => {
    let expanded = 0;
    const faults: string[] = [];
    for (const [round, hangsMs] of HANGS.entries()) {
      const target = targets[round % 2 ? 'editor' : 'textarea'];
      await other.copy({ text: 'before' });
      await target.focus();
      await typeText(display, 'Hello, sig', 300);
      await pause(THROTTLE_MS);
      const wake = await freezeFront(display);
      await Promise.all([pause(hangsMs).then(wake), press(HOTKEY)]);
      await pause(2000);
      const text = await target.text();
      if (text === `Hello, ${TEXTS.sig}`) expanded += 1;
      else if (text !== 'Hello, sig') faults.push(`${hangsMs}: ${text}`);
      await waitUntil(async () => (await other.read()).text === 'before', 50, 3000);
      const left = (await other.read()).text;
      if (left !== 'before') faults.push(`${hangsMs}, on the clipboard: ${left}`);
    }
    console.log(`${expanded} of ${HANGS.length} words became their snippet`);
    expect(faults).toEqual([]);
    expect(expanded).toBeGreaterThan(HANGS.length / 2);
  },
  HANGS.length * 15_000,
);

test('who types on right after a hotkey types in the window that it opens', async () => {
  const { textarea } = targets;
  const keys = openRealKeys(display);
  const ways = [
    ['Hello dear', HOTKEY, 'bob', 'Hello Dear bob,'],
    ['Hello two', HOTKEY, 'econd', 'Hello Second answer'],
    ['Hello si', PREVIEW, 'g', `Hello ${TEXTS.sig}`],
    ['Hello ', QUICK, 'addr', `Hello ${TEXTS.addr}`],
  ] as const;
  for (const [typed, hotkey, inWindow, expected] of ways) {
    for (const ms of [0, 50, 100]) {
      await textarea.focus();
      await typeText(display, typed, 300);
      await pause(THROTTLE_MS);
      const before = await inFront();
      const word = await copying();
      keys(hotkey);
      if (hotkey === QUICK) await pause(50);
      else await word.evaluate(({ copied }) => copied);
      await pause(ms);
      for (const letter of inWindow) {
        keys(letter);
        await pause(15);
      }
      await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
      await pause(300);
      await press('Return');
      expect([ms, await textIn(textarea, expected)]).toEqual([ms, expected]);
      expect(await inFront()).toBe(before);
    }
  }
}, 90_000);

test('a shortcut of the user’s, just when the snippet comes, makes no other one of the paste keys', async () => {
  const { textarea } = targets;
  const keys = openRealKeys(display);
  for (const heldMs of [150, 1500]) {
    await textarea.focus();
    await typeText(display, 'Hello ', 300);
    await chooseAddress();
    keys.down('ctrl');
    await pause(heldMs);
    keys.up('ctrl');
    expect(await textIn(textarea, `Hello ${TEXTS.addr}`)).toBe(`Hello ${TEXTS.addr}`);
  }
}, 30_000);

test('a pinned quick access pastes to where the user has gone meanwhile', async () => {
  const { editor, textarea } = targets;
  await textarea.focus();
  const before = await inFront();
  await press(QUICK);
  await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
  const quickAccess = (await inFront()).trim();
  const page = await program.page('quick-access');
  const pin = page.locator('[aria-pressed]');
  await pin.click();
  await editor.focus();
  await typeText(display, 'At ', 300);
  await pause(THROTTLE_MS);

  await display.tool('xdotool', 'windowactivate', '--sync', quickAccess);
  await page.locator('input').first().fill('addr');
  await pause(500);
  await press('Return');
  expect(await textIn(editor, `At ${TEXTS.addr}`)).toBe(`At ${TEXTS.addr}`);
  expect(await textarea.text()).toBe('');
  await pin.click();
  await display.tool('xdotool', 'windowactivate', '--sync', quickAccess);
  await press('Escape');
}, 60_000);
