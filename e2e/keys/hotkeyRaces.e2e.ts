/** What the user does right after a hotkey, while its snippet or window is on the way: here milliseconds count. */
import { afterAll, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { freezeFront, hangTimes } from '../harness/freeze.ts';
import { HOTKEY, startHotkeyDesk, TEXTS, THROTTLE_MS, textIn } from '../harness/hotkeyDesk.ts';
import { typeText } from '../harness/typist.ts';

const desk = await startHotkeyDesk();
const { display, dashboard, targets, other, press } = desk;
afterAll(desk.stop);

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

test('who types on meanwhile finds it behind the snippet', async () => {
  for (const [round, ms] of [0, 30, 60, ...MOMENTS].entries()) {
    const target = targets[round % 2 ? 'editor' : 'textarea'];
    const word = round % 4 < 2 ? 'sig' : 'steps';
    await target.focus();
    await typeText(display, `Hello, ${word}`, 300);
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    await pause(ms);
    await typeText(display, ' and more', 200);
    await pause(900);
    expect([ms, await target.text()]).toEqual([ms, `Hello, ${TEXTS[word]} and more`]);
  }
}, 60_000);

test('who presses the hotkey again because nothing has come yet gets the snippet once', async () => {
  const looksForMs = 1800;
  const url = '**/execute-resource';
  await dashboard.route(url, async (route) => {
    await pause(looksForMs);
    await route.continue();
  });
  // The second one comes within the time in which a hotkey counts once, or after it.
  for (const [round, again] of [300, 1300, 300, 1300].entries()) {
    const target = targets[round % 2 ? 'editor' : 'textarea'];
    await target.focus();
    await typeText(display, 'Hello, sig', 300);
    if (round >= 2) await press('End');
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    await pause(again);
    await press(HOTKEY);
    await pause(looksForMs + 1000);
    expect([round, await target.text()]).toEqual([round, `Hello, ${TEXTS.sig}`]);
  }
  await dashboard.unroute(url);
}, 60_000);

// Never in the milliseconds in which the page reads the clipboard: it gives up then, and no hand is that quick.
test('what is copied meanwhile stays, and a second press does no harm', async () => {
  const { textarea } = targets;
  const expanded = `Hello, ${TEXTS.sig}`;
  const begin = async () => {
    await other.copy({ text: 'before' });
    await textarea.focus();
    await typeText(display, 'Hello, sig', 300);
  };
  const expectBoth = async (copied: string) => {
    await pause(1600);
    expect([(await other.read()).text, await textarea.text()]).toEqual([copied, expanded]);
  };
  for (const ms of [0, 150, 300]) {
    await begin();
    await pause(THROTTLE_MS);
    const wake = await freezeFront(display);
    await press(HOTKEY);
    await expect.poll(async () => (await other.read()).text).toBe(TEXTS.sig);
    await press(HOTKEY);
    await other.copy({ text: `copied before it came ${ms}` });
    await pause(200);
    wake();
    expect(await textIn(textarea, expanded)).toBe(expanded);
    await expectBoth(`copied before it came ${ms}`);

    await begin();
    // Behind a word that was typed long ago the program has to copy it.
    if (ms > 0) await press('End');
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    expect(await textIn(textarea, expanded)).toBe(expanded);
    await pause(ms);
    await other.copy({ text: `copied behind it ${ms}` });
    await expectBoth(`copied behind it ${ms}`);
  }
}, 120_000);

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
