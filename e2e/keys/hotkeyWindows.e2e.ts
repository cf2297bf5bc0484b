/** What the user does right after a hotkey that opens a window: here milliseconds count. */
import { afterAll, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { processTree } from '../../bench/processes.ts';
import { freeze } from '../harness/freeze.ts';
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
const { display, program, targets, inFront, press, copying, chooseAddress } = desk;
afterAll(desk.stop);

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
      // A word that is not known from its keys is copied. Until then whatever is typed belongs to it.
      if (hotkey !== QUICK) await press('End');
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

test('a window that comes only after a second and more gets all that was typed for it, in order', async () => {
  const keys = openRealKeys(display);
  const pages = processTree(program.pid).find(({ command }) => command.includes('chromium'))!.pid;
  const ways = [
    ['Hello dear', HOTKEY, 'bobby', 'Hello Dear bobby,'],
    ['Hello two', HOTKEY, 'econd', 'Hello Second answer'],
    ['Hello ', QUICK, 'addr', `Hello ${TEXTS.addr}`],
  ] as const;
  for (const [round, [typed, hotkey, inWindow, expected]] of ways.entries()) {
    const target = targets[round % 2 ? 'editor' : 'textarea'];
    await target.focus();
    await typeText(display, typed, 300);
    await pause(THROTTLE_MS);
    const before = await inFront();
    const wake = freeze(pages);
    const woken = pause(1600).then(wake);
    keys(hotkey);
    for (const letter of inWindow) {
      keys(letter);
      await pause(350);
    }
    await woken;
    await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
    await pause(600);
    keys('enter');
    // The editor is asked by a key.
    await pause(1000);
    expect(await textIn(target, expected)).toBe(expected);
  }
}, 60_000);

test('who types on right after the Enter in a window finds it behind the text', async () => {
  const keys = openRealKeys(display);
  const ways = [
    ['Hello dear', HOTKEY, 'bob', 'Hello Dear bob,'],
    ['Hello two', HOTKEY, 'econd', 'Hello Second answer'],
    ['Hello ', QUICK, 'addr', `Hello ${TEXTS.addr}`],
  ] as const;
  for (const [round, [typed, hotkey, inWindow, expected]] of ways.entries()) {
    for (const ms of [0, 40]) {
      const target = targets[(round + ms) % 2 ? 'editor' : 'textarea'];
      await target.focus();
      await typeText(display, typed, 300);
      await pause(THROTTLE_MS);
      const before = await inFront();
      keys(hotkey);
      await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
      await pause(300);
      await typeText(display, inWindow, 300);
      await pause(400);
      keys('enter');
      await pause(ms);
      for (const key of ['space', 'a', 'n', 'd']) {
        keys(key);
        await pause(30);
      }
      // The editor is asked by a key.
      await pause(700);
      expect([ms, await textIn(target, `${expected} and`)]).toEqual([ms, `${expected} and`]);
    }
  }
}, 60_000);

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
  // The editor is asked by a key.
  await pause(1000);
  expect(await textIn(editor, `At ${TEXTS.addr}`)).toBe(`At ${TEXTS.addr}`);
  expect(await textarea.text()).toBe('');
  await pin.click();
  await display.tool('xdotool', 'windowactivate', '--sync', quickAccess);
  await press('Escape');
}, 60_000);
