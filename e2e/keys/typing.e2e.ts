import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { type Display, startDisplay } from '../harness/display.ts';
import { haltAgainAndAgain } from '../harness/freeze.ts';
import { grabKeyboard } from '../harness/locker.ts';
import { MANY_SNIPPETS, textOf, typeTriggers } from '../harness/manyTriggers.ts';
import { type MatcherProcess, startMatcher } from '../harness/matcher.ts';
import { openRealKeys } from '../harness/realKeys.ts';
import { openBrowserPage, openEditor, openTerminal, type Target } from '../harness/targets.ts';
import { typeText } from '../harness/typist.ts';

let display: Display;
let matcher: MatcherProcess;
let editor: Target;
let terminal: Target;

beforeAll(async () => {
  display = await startDisplay();
  [editor, terminal] = await Promise.all([openEditor(display), openTerminal(display)]);
  matcher = await startMatcher(display);
});
afterAll(async () => {
  await Promise.all([matcher, editor, terminal].map((it) => it.stop()));
  await display.stop();
});

describe('triggers typed back to back', () => {
  test('60 in a terminal, at 200 words a minute, all fire', async () => {
    await typeTriggers(display, matcher, terminal, MANY_SNIPPETS.slice(0, 60), 200);
  });

  test('no key is lost while the triggers of a large library are built anew', async () => {
    const library = Array.from({ length: 10_000 }, (_, index) => [`,x${index}`, 'x'] as const);
    const snippets = MANY_SNIPPETS.slice(0, 30);
    await matcher.load([...snippets, ...library]);
    await editor.focus();
    let typing = true;
    const typed = typeText(display, snippets.map(([trigger]) => `${trigger} `).join(''), 120).finally(() => {
      typing = false;
    });
    let syncs = 0;
    for (; typing; syncs += 1) {
      await matcher.sync();
      await new Promise((resolve) => setTimeout(resolve, 300));
    }
    await typed;
    const expected = snippets.map(([, value]) => `${value} `).join('');
    expect(await textOf(editor, expected)).toBe(expected.trimEnd());
    expect(syncs).toBeGreaterThan(5);
  });
});

test('a trigger that went to two windows fires in neither, and the next one does', async () => {
  await matcher.load([[';aa', 'one']]);
  await editor.focus();
  await typeText(display, 'keep', 200);
  await terminal.focus();
  await typeText(display, ';a', 200);
  await editor.bringToFront();
  await typeText(display, 'a ;aa', 200);
  expect(await textOf(editor, 'keepa one')).toBe('keepa one');
  expect(await textOf(terminal, ';a')).toBe(';a');
});

test('a snippet of special blanks alone arrives, an empty one leaves its trigger', async () => {
  await matcher.load([
    [';nb', '<p>&nbsp;</p>'],
    [';em', '<p></p>'],
  ]);
  await editor.focus();
  await typeText(display, 'a ;em ;nbx', 200);
  expect(await textOf(editor, 'a ;em \u00a0x')).toBe('a ;em \u00a0x');
});

test('who pastes right after a snippet gets what they had copied or selected', async () => {
  await matcher.load([[';aa', 'one']]);
  const copy = (selection: string) =>
    display.tool('sh', '-c', `printf mine | xclip -selection ${selection} >/dev/null 2>&1`);
  const pasteAfter = async (target: Target, ...keys: string[]) => {
    await target.focus();
    await Promise.all([copy('clipboard'), copy('primary')]);
    await typeText(display, ';aa', 200);
    await new Promise((resolve) => setTimeout(resolve, 300));
    await display.tool('xdotool', ...keys);
    return textOf(target, 'onemine');
  };
  expect(await pasteAfter(editor, 'keydown', 'ctrl', 'sleep', '0.1', 'key', 'v', 'keyup', 'ctrl')).toBe(
    'onemine',
  );
  expect(await pasteAfter(terminal, 'key', 'shift+Insert')).toBe('onemine');
});

test('a snippet arrives in a browser that a busy computer halts again and again, whatever is typed next', async () => {
  const browser = await openBrowserPage(display);
  try {
    await matcher.load([[';aa', 'one']]);
    await browser.textarea.focus();
    const pid = Number(await display.tool('xdotool', 'getactivewindow', 'getwindowpid'));
    const found: string[] = [];
    for (let round = 0; round < 8; round += 1) {
      await browser.textarea.focus();
      await display.tool('sh', '-c', 'printf mine | xclip -selection clipboard >/dev/null 2>&1');
      const typed = typeText(display, ';aa', 200).then(() =>
        display.tool('xdotool', 'sleep', '0.05', 'keydown', 'shift', 'sleep', '0.6', 'keyup', 'shift'),
      );
      let typing = true;
      const stop = () => {
        typing = false;
      };
      typed.then(stop, stop);
      while (typing) {
        process.kill(pid, 'SIGSTOP');
        await pause(round % 2 === 0 ? 40 : 150);
        process.kill(pid, 'SIGCONT');
        await pause(4);
      }
      await typed;
      found.push(await textOf(browser.textarea, 'one'));
    }
    expect(found).toEqual(Array(8).fill('one'));
  } finally {
    await browser.stop();
  }
});

test('whoever presses Enter or an arrow as a trigger fires that a longer one could follow keeps every character', async () => {
  await matcher.load([
    [';sig', 'Regards'],
    [';sig2', 'Other'],
  ]);
  const press = openRealKeys(display);
  const outcomes = {
    enter: ['good ;sig\n.', 'good Regards\n.'],
    backspace: ['good ;si.', 'good Regard.'],
    left: ['good ;si.g', 'good Regard.s'],
    home: ['.good ;sig', '.good Regards'],
  };
  const goOn = haltAgainAndAgain(matcher.pid);
  const faults: string[] = [];
  for (const ms of [346, 352, 358, 366]) {
    for (const [key, right] of Object.entries(outcomes)) {
      await editor.focus();
      await typeText(display, 'good ;sig', 400);
      await pause(ms - 30);
      press(key);
      await pause(300);
      press('.');
      const text = (await editor.text()).trimEnd();
      if (!right.includes(text)) faults.push(`${key} after ${ms}: ${text}`);
    }
  }
  goOn();
  expect(faults).toEqual([]);
});

test('a trigger in the password of a screen locker presses nothing', async () => {
  await matcher.load([[';aa', 'one']]);
  await editor.focus();
  const locker = grabKeyboard(display);
  await typeText(display, ';aa', 200);
  await pause(500);
  locker.letGo();
  expect([locker.presses(), (await matcher.read()).fired]).toEqual([3, []]);
  await editor.focus();
  await typeText(display, ';aa', 200);
  expect(await textOf(editor, 'one')).toBe('one');
});

test('a trigger that needs a window leaves the text as it was typed', async () => {
  await matcher.load([
    [';two', 'one'],
    [';two', 'other'],
    [';gap', 'Dear [#name#]'],
  ]);
  await editor.focus();
  await typeText(display, ';two ;gap ', 200);
  expect(await textOf(editor, ';two ;gap')).toBe(';two ;gap');
  expect((await matcher.read()).fired).toEqual([]);
});

test('a Hebrew trigger is replaced whichever way the field runs, and what stands behind it stays', async () => {
  await matcher.load([['\u05e9\u05d3\u05d2', 'one']]);
  const form = await openBrowserPage(display);
  const targets = [editor, terminal, form.textarea];
  try {
    for (const target of targets) {
      // Emptying the editor takes a Latin letter, and so does asking it.
      await display.tool('setxkbmap', 'us');
      await target.focus();
      await display.tool('setxkbmap', 'il');
      await pause(400);
      if (target !== terminal) await display.tool('xdotool', 'key', '--delay', '50', '1', '2', '3', 'Home');
      await display.tool('xdotool', 'key', '--delay', '50', 'hebrew_shin', 'hebrew_dalet', 'hebrew_gimel');
      await pause(1000);
    }
    await display.tool('setxkbmap', 'us');
    const texts: string[] = [];
    for (const target of targets) {
      await target.bringToFront();
      texts.push(await textOf(target, target === terminal ? 'one' : 'one123'));
    }
    expect(texts).toEqual(['one123', 'one', 'one123']);
  } finally {
    await display.tool('setxkbmap', 'us');
    await form.stop();
  }
});

/** X11 keycodes: no tool knows AltGr by another name on every layout. */
const ALT_GR = '108';
const Q = '24';

test('after a change of layout the next key is read with the new one', async () => {
  await matcher.load([
    [';zy', 'plain'],
    [';a@', 'AltGr'],
    [';café', 'accent'],
    [';да', 'Cyrillic'],
  ]);
  await editor.focus();
  const press = async (layout: string, ...keys: string[]) => {
    await new Promise((resolve) => setTimeout(resolve, 200));
    await display.tool('setxkbmap', layout);
    await display.tool('xdotool', 'key', '--delay', '50', ...keys);
  };
  await press('us', 'semicolon', 'z', 'y', 'space');
  await press('de', 'semicolon', 'z', 'y', 'space');
  await press('de', 'semicolon', 'a');
  await display.tool('xdotool', 'keydown', ALT_GR, 'key', Q, 'keyup', ALT_GR);
  await press('de', 'space');
  await press('fr', 'semicolon', 'z', 'y', 'space');
  await press('de', 'semicolon', 'c', 'a', 'f', 'dead_acute', 'e', 'space');
  await press('ru,us', 'semicolon', 'Cyrillic_de', 'Cyrillic_a', 'space');
  await display.tool('setxkbmap', 'us');
  const expected = 'plain plain AltGr plain accent Cyrillic';
  expect(await textOf(editor, expected)).toBe(expected);
});
