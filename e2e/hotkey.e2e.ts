/** The hotkey road with the real program: a word, a key, and the text stands there. */
import { afterAll, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { processTree } from '../bench/processes.ts';
import { HOTKEY, PREVIEW, QUICK, startHotkeyDesk, TEXTS, THROTTLE_MS, textIn } from './harness/hotkeyDesk.ts';
import { hideAiWindow, openWindow, WINDOWS } from './harness/openWindow.ts';
import { openRealKeys } from './harness/realKeys.ts';
import { clickInto } from './harness/targets.ts';
import { typeText } from './harness/typist.ts';

const ROUNDS = Number(process.env.HOTKEY_ROUNDS ?? 5);
const WINDOW_ROUNDS = Number(process.env.WINDOW_ROUNDS ?? 2);

const desk = await startHotkeyDesk();
const { display, program, dashboard, browser, targets, other } = desk;
const { inFront, press, countPastes, pastes, chooseAddress } = desk;
afterAll(desk.stop);

const snackbar = async () => (await dashboard.getByRole('alert').allInnerTexts()).join(' ');

test.each(['editor', 'textarea'] as const)(
  'a word becomes its snippet in the %s',
  async (name) => {
    const target = targets[name];
    const copied = { text: 'copied', html: '<b>copied</b>' };
    await other.copy(copied);
    await countPastes();
    for (let round = 0; round < ROUNDS; round += 1) {
      const key = (['sig', 'addr', 'many'] as const)[round % 3]!;
      await target.focus();
      await typeText(display, `Hello, ${key}`, 300);
      await pause(THROTTLE_MS);
      // The user's clipboard is back from the round before.
      expect((await other.read()).text).toBe(copied.text);
      await press(HOTKEY);
      // The editor is asked by a key, which would stop the snippet.
      await expect.poll(pastes, { timeout: 5000 }).toBe(round + 1);
      const expected = `Hello, ${TEXTS[key]}`;
      expect(await textIn(target, expected)).toBe(expected);
    }
    await waitUntil(async () => (await other.read()).html === copied.html, 50, 2000);
    expect(await other.read()).toMatchObject(copied);
  },
  ROUNDS * 10_000 + 20_000,
);

test('after a look at quick access, its next snippet goes to where the user is by then', async () => {
  await targets.terminal.focus();
  const terminal = await inFront();
  await press(QUICK);
  await expect.poll(inFront, { timeout: 5000 }).not.toBe(terminal);
  await press('Escape');
  await expect.poll(inFront, { timeout: 5000 }).toBe(terminal);
  await targets.textarea.focus();
  await chooseAddress();
  expect(await textIn(targets.textarea, TEXTS.addr)).toBe(TEXTS.addr);
}, 30_000);

test('a snippet that is chosen while a busy page still owes the one before comes behind it', async () => {
  await countPastes();
  await targets.textarea.focus();
  const page = await inFront();
  await browser.page.evaluate(() => {
    const isBusyUntil = Date.now() + 4000;
    setTimeout(() => {
      while (Date.now() < isBusyUntil);
    });
  });
  await chooseAddress();
  await expect.poll(inFront).toBe(page);
  // No hand is quicker; the next window would come before the keys that paste.
  await pause(300);
  await chooseAddress();
  await expect.poll(pastes, { timeout: 10_000 }).toBe(2);
  const expected = TEXTS.addr + TEXTS.addr;
  expect(await textIn(targets.textarea, expected)).toBe(expected);
}, 40_000);

test.each([
  ['ru', ''],
  ['gr', ''],
  ['il', ''],
  ['th', ' '],
])(
  'on a keyboard without Latin letters (%s) the hotkey finds the word before "%s" too',
  async (layout, blank) => {
    const { textarea } = targets;
    await countPastes();
    await textarea.focus();
    await typeText(display, `Hello, sig${blank}`, 300);
    await pause(THROTTLE_MS);
    try {
      await display.tool('setxkbmap', layout);
      await pause(500);
      openRealKeys(display)('ctrl+shift+e');
      await expect.poll(pastes, { timeout: 5000 }).toBe(1);
    } finally {
      await display.tool('setxkbmap', 'us');
    }
    const expected = `Hello, ${TEXTS.sig}${blank}`;
    expect(await textIn(textarea, expected)).toBe(expected);
  },
  20_000,
);

test('a Thai word goes with all its vowels and tones', async () => {
  const keys = openRealKeys(display);
  const text = 'A place in Thailand';
  try {
    for (const name of ['editor', 'textarea'] as const) {
      await countPastes();
      await targets[name].focus();
      await display.tool('setxkbmap', 'th');
      for (const key of [...'mujouj', 'ctrl+shift+e']) {
        keys(key);
        await pause(key === 'j' ? THROTTLE_MS : 50);
      }
      await expect.poll(pastes, { timeout: 5000 }).toBe(1);
      // The editor is emptied and saved by shortcuts, whose letters no Thai keyboard has.
      await display.tool('setxkbmap', 'us');
      expect(await textIn(targets[name], text)).toBe(text);
    }
  } finally {
    await display.tool('setxkbmap', 'us');
  }
}, 20_000);

test('a prefix goes with its word and tells equal ones apart, and a special blank arrives', async () => {
  const rounds = [
    ['editor', ';s5', 'Section 5'],
    ['textarea', 'Hello, ;s5', 'Hello, Section 5'],
    ['textarea', 'Hello, s5', 'Hello, Section 5'],
    ['editor', 'Hello ,eq', 'Hello with a comma'],
    ['textarea', '10 nbsp', '10 \u00a0'],
    ['textarea', ';eq', 'with a semicolon'],
  ] as const;
  for (const [name, typed, expected] of rounds) {
    const target = targets[name];
    await countPastes();
    await target.focus();
    await typeText(display, typed, 300);
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    await expect.poll(pastes, { timeout: 5000 }).toBe(1);
    expect(await textIn(target, expected)).toBe(expected);
  }
}, 40_000);

test('the hotkey works on after expansion was off', async () => {
  const { editor } = targets;
  const expansion = dashboard.getByRole('switch', { name: 'Activate Tandrivel Raradi', includeHidden: true });
  for (const on of [false, true]) {
    await expansion.click();
    await expect.poll(() => expansion.isChecked()).toBe(on);
    await pause(THROTTLE_MS);
  }
  await countPastes();
  await editor.focus();
  await typeText(display, 'Hello, sig', 300);
  await pause(THROTTLE_MS);
  await press(HOTKEY);
  await expect.poll(pastes, { timeout: 5000 }).toBe(1);
  expect(await textIn(editor, `Hello, ${TEXTS.sig}`)).toBe(`Hello, ${TEXTS.sig}`);
}, 20_000);

test('quick access, preview, picker and fill-in form bring their snippet to where the user typed', async () => {
  const { textarea } = targets;
  const ways: [typed: string, hotkey: string, inWindow: string, expected: string][] = [
    ['Hello ', QUICK, 'addr', `Hello ${TEXTS.addr}`],
    ['Hello sig', PREVIEW, '', `Hello ${TEXTS.sig}`],
    ['Hello adress', PREVIEW, 'addr', `Hello adress${TEXTS.addr}`],
    ['Hello dear', HOTKEY, 'Bob', 'Hello Dear Bob,'],
    ['Hello two', HOTKEY, 'Second', 'Hello Second answer'],
  ];
  for (const [typed, hotkey, inWindow, expected] of ways) {
    await textarea.focus();
    await typeText(display, typed, 300);
    await pause(THROTTLE_MS);
    const before = await inFront();
    await press(hotkey);
    await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
    await pause(500);
    if (inWindow) await typeText(display, inWindow, 300);
    await pause(500);
    await press('Return');
    expect(await textIn(textarea, expected)).toBe(expected);
    expect(await inFront()).toBe(before);
  }
}, 60_000);

test('quick access from a form brings its snippet to where the user typed before the form', async () => {
  const { textarea } = targets;
  await textarea.focus();
  await typeText(display, 'Hello dear', 300);
  await pause(THROTTLE_MS);
  const document = await inFront();
  await press(HOTKEY);
  await expect.poll(inFront, { timeout: 5000 }).not.toBe(document);
  await pause(500);
  await chooseAddress();
  const expected = `Hello dear${TEXTS.addr}`;
  expect(await textIn(textarea, expected)).toBe(expected);
  expect(await inFront()).toBe(document);
}, 20_000);

test('where nothing takes a snippet the user reads that it was not inserted', async () => {
  await other.copy({ text: 'copied' });
  await targets.textarea.focus();
  await browser.page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await countPastes();
  await chooseAddress();
  // Until then the page might only be busy.
  await dashboard.getByText("couldn't be inserted").waitFor({ timeout: 10_000 });
  expect([await pastes(), (await other.read()).text]).toEqual([0, 'copied']);
}, 30_000);

test(
  `windows that come and go ${WINDOW_ROUNDS} times leave nothing behind, and the keyboard where it was`,
  async () => {
    await targets.textarea.focus();
    const before = await inFront();
    const memory: number[] = [];
    for (let round = 0; round < WINDOW_ROUNDS; round += 1) {
      for (const kind of WINDOWS) {
        await openWindow(dashboard, kind);
        await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
        await pause(150);
        if (kind === 'ai') await hideAiWindow(dashboard);
        else await press('Escape');
        await expect.poll(inFront, { timeout: 5000, message: `${kind} in round ${round}` }).toBe(before);
      }
      memory.push(processTree(program.pid).reduce((sum, { own }) => sum + own, 0));
    }
    // Hidden they go on painting, which must cost nothing.
    const quickAccess = await program.page('quick-access');
    const animation = () => getComputedStyle(document.body.firstElementChild!).animationPlayState;
    expect(await quickAccess.evaluate(animation)).toBe('paused');
    const [first = 0] = memory;
    console.info('MB', memory.map(Math.round).join(' '));
    expect(memory.at(-1)! - first).toBeLessThan(100);
  },
  WINDOW_ROUNDS * 10_000 + 30_000,
);

test('an unknown word stays, with the clipboard, and the user reads which triggers there are', async () => {
  await other.copy({ text: 'copied' });
  await targets.textarea.focus();
  await typeText(display, 'Hello nobody', 300);
  await pause(THROTTLE_MS);
  await press(HOTKEY);
  await expect.poll(snackbar).toContain('Try one of yours');
  expect([await targets.textarea.text(), (await other.read()).text]).toEqual(['Hello nobody', 'copied']);
});

test('a page gets no keys for a mistyped trigger, since a table would leave its cell', async () => {
  await targets.textarea.focus();
  await typeText(display, 'sgi', 300);
  await pause(THROTTLE_MS);
  const pressed = await browser.page.evaluateHandle(() => {
    const keys: string[] = [];
    addEventListener('keydown', ({ key }) => keys.push(key));
    return keys;
  });
  await press(HOTKEY);
  await pause(1000);
  expect((await pressed.jsonValue()).filter((key) => /Arrow|Insert/.test(key))).toEqual([]);
});

test('a word is found that was not typed in one go, or right behind a page’s shortcuts', async () => {
  const { textarea } = targets;
  const { page } = browser;
  const behindShortcuts = (first: string, typed: string) => async () => {
    await page.evaluate(() => {
      const area = document.activeElement as HTMLElement;
      area.blur();
      const focus = (event: KeyboardEvent) => {
        if (event.key !== 'c') return;
        event.preventDefault();
        area.focus();
        removeEventListener('keydown', focus);
      };
      addEventListener('keydown', focus);
    });
    await press(first);
    await typeText(display, typed, 300);
  };
  const ways = [
    async () => {
      await typeText(display, 'si', 300);
      await press('End');
      await typeText(display, 'g', 300);
    },
    async () => {
      await press('Caps_Lock');
      await typeText(display, 'mfg', 300);
      await press('Caps_Lock');
    },
    behindShortcuts('Return', 'csig'),
    behindShortcuts('j', 'jcsig'),
  ];
  for (const type of ways) {
    await textarea.focus();
    await type();
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    expect(await textIn(textarea, TEXTS.sig)).toBe(TEXTS.sig);
  }
}, 40_000);

test('neither hotkey shows or sends what was typed in a password field', async () => {
  const { page } = browser;
  const sent: string[] = [];
  for (const window of [dashboard, await program.page('preview')])
    window.on('request', (request) => sent.push(request.url() + (request.postData() ?? '')));
  await page.$eval('#name', (field: HTMLInputElement) => {
    field.type = 'password';
  });
  for (const password of ['Secret9', 'correct horse'])
    for (const hotkey of [PREVIEW, HOTKEY]) {
      await page.$eval('#name', (field: HTMLInputElement) => {
        field.value = '';
      });
      await clickInto(display, page, '#name');
      await typeText(display, password, 300);
      await pause(THROTTLE_MS);
      const before = await inFront();
      await press(hotkey);
      // Nothing is copied there, which takes some attempts.
      await pause(2500);
      // The list comes for a word that no snippet has, but without it.
      const list = await program.page('preview');
      const searched = await list.getByRole('combobox').inputValue();
      if ((await inFront()) !== before) await press('Escape');
      await expect.poll(inFront).toBe(before);
      expect(await page.$eval('#name', (field: HTMLInputElement) => field.value)).toBe(password);
      const told = [await snackbar(), searched, ...sent].join(' ');
      expect(told).not.toMatch(/Secret9|horse/);
    }
  expect(await snackbar()).toContain('Try one of yours');
}, 60_000);

test('a snippet comes from the service while the library is still on its way', async () => {
  const syncs = '**/resources/sync*';
  await dashboard.route(syncs, () => {});
  await dashboard.evaluate(() => window.tandrivel!.api.invoke('clearResourceCache'));
  try {
    await targets.textarea.focus();
    await typeText(display, 'Hello sig', 300);
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    expect(await textIn(targets.textarea, `Hello ${TEXTS.sig}`)).toBe(`Hello ${TEXTS.sig}`);
  } finally {
    await dashboard.unroute(syncs);
  }
}, 20_000);

test('in a terminal neither hotkey interrupts what runs', async () => {
  await targets.terminal.focus();
  await typeText(display, 'sig', 300);
  await pause(THROTTLE_MS);
  await press(HOTKEY);
  await press(PREVIEW);
  await pause(500);
  expect(await targets.terminal.text()).toBe('sig');
});
