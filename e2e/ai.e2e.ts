import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type ModelEndpoint, startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { pause } from '#shared/pause.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, signInElsewhere, switchExpansionOn } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import {
  type BrowserPage,
  openBrowserPage,
  openEditor,
  openTerminal,
  type Target,
} from './harness/targets.ts';

declare const tandrivel: WindowBridge;

let display: Display;
let model: ModelEndpoint;
let program: Program;
let dashboard: Page;
let window: Page;
let browser: BrowserPage;
let editor: Target;

beforeAll(async () => {
  display = await startDisplay();
  model = await startModelEndpoint((text) => text);
  const { address, key, rapid } = model.outside.ai!;
  program = await startProgram({
    display,
    env: { ZQ_AI_ADDRESS: address, ZQ_AI_KEY: key, ZQ_AI_RAPID: rapid },
  });
  dashboard = await program.page('dashboard');
  await createAccount(dashboard, 'ann@example.org', 'Ann Example');
  await switchExpansionOn(dashboard);
  window = await program.page('ai-command');
  [editor, browser] = await Promise.all([openEditor(display), openBrowserPage(display)]);
});
afterAll(async () => {
  await Promise.all([editor?.stop(), browser?.stop(), program?.stop()]);
  await model.stop();
  await display.stop();
});

const press = (...keys: string[]) => display.tool('xdotool', 'key', '--delay', '20', ...keys);
let pressedAt = 0;
/** The same chord counts once a second. */
const pressCommand = async () => {
  await pause(Math.max(0, pressedAt + 1000 - Date.now()));
  await press('ctrl+shift+k');
  pressedAt = Date.now();
};
/** Asking the editor takes keys, which would get in the way of the program's own. */
const pasted = async (run: () => Promise<unknown>) => {
  const done = dashboard.evaluate(
    () =>
      new Promise<void>((resolve) => {
        tandrivel.api.receive('DebugLine', (line) => {
          if (line === 'AI command paste completed') resolve();
        });
      }),
  );
  await run();
  await done;
};
const clipboard = () => display.tool('xclip', '-selection', 'clipboard', '-o').catch(() => '');

const fillEditable = async (html: string) => {
  await browser.editable.focus();
  await browser.page.$eval(
    '#rich',
    (element, value) => {
      element.innerHTML = value;
    },
    html,
  );
  await press('ctrl+a');
};

test('a marked paragraph in a browser form is rewritten in its formatting, and the clipboard comes back', async () => {
  await editor.focus();
  await display.tool('xdotool', 'type', "the user's own");
  await press('ctrl+a', 'ctrl+c');
  await fillEditable('<p>teh <b>quick</b> fox</p>');
  await press('ctrl+F6');
  model.answer = (text) => text.replace('teh', 'the').replace('quick', 'slow');
  await window.getByRole('button', { name: /Fix grammar/ }).click();
  await press('ctrl+Return');
  await window.getByRole('button', { name: 'Submit' }).waitFor();
  await press('Return');
  await expect.poll(() => browser.editable.html()).toBe('<p>the <b>slow</b> fox</p>');
  await expect.poll(clipboard).toBe("the user's own");
});

test('whoever presses the hotkey once more keeps what stands in the window', async () => {
  await fillEditable('<p>one <b>two</b></p>');
  await press('ctrl+F6');
  const command = window.getByRole('textbox', { name: 'AI Command' });
  await command.fill('Translate it');
  await pause(1000);
  await press('ctrl+F6');
  // As long as the program looks for a marked text.
  await pause(3000);
  expect(await command.inputValue()).toBe('Translate it');
  model.answer = (text) => text.replace('two', 'three');
  await press('ctrl+Return');
  await window.getByRole('button', { name: 'Submit' }).click();
  await expect.poll(() => browser.editable.html()).toBe('<p>one <b>three</b></p>');
});

test('a command that runs at once replaces the text by itself, in a browser and in an editor', async () => {
  await dashboard.getByRole('link', { name: 'AI Commands' }).click();
  await dashboard.getByRole('button', { name: 'Create Command' }).click();
  await dashboard.getByRole('textbox', { name: 'Name' }).fill('Shout');
  await dashboard.getByRole('textbox', { name: 'Command (Prompt)' }).fill('Write it in capitals');
  await dashboard.getByRole('combobox', { name: /choose a key/ }).fill('k');
  await dashboard.getByRole('option', { name: 'K', exact: true }).click();
  await dashboard.getByRole('checkbox', { name: /Invoke immediately/ }).check();
  await dashboard.getByRole('button', { name: 'Create', exact: true }).click();
  await dashboard.getByRole('img', { name: 'Hotkey Ctrl plus Shift plus K' }).waitFor();

  model.answer = (text) => {
    return text.replace(/\[\/?S\d+\]|\w+/g, (word) => (word.startsWith('[') ? word : word.toUpperCase()));
  };
  for (const [before, after] of [
    [
      '<ul><li>one<ol><li>two</li></ol></li><li>x</li></ul>',
      '<ul><li>ONE<ol><li>TWO</li></ol></li><li>X</li></ul>',
    ],
    [
      '<p>see <a href="https://a.b/c"><b>this</b></a> word</p>',
      '<p>SEE <a href="https://a.b/c"><b>THIS</b></a> WORD</p>',
    ],
    [
      '<table><tbody><tr><td>a</td><td><i>b</i></td></tr></tbody></table>',
      '<table><tbody><tr><td>A</td><td><i>B</i></td></tr></tbody></table>',
    ],
    // The browser adds some 600 characters of style to each paragraph.
    ['<p>word</p>'.repeat(150), '<p>WORD</p>'.repeat(150)],
  ] as const) {
    await fillEditable(before);
    await pressCommand();
    await expect.poll(() => browser.editable.html()).toBe(after);
  }

  await editor.focus();
  await display.tool('xdotool', 'type', 'one line');
  await press('Return');
  await display.tool('xdotool', 'type', 'another');
  await press('Up', 'Home', 'shift+Down');
  await pasted(pressCommand);
  await expect.poll(() => editor.text()).toBe('ONE LINE\nanother');
});

test('a command that is pressed again while its answer takes its time runs once', async () => {
  await fillEditable('<p>one <b>two</b></p>');
  model.answer = (text) => ({ content: text.replace('one', 'ONE').replace('two', 'TWO'), delayMs: 4000 });
  const { length } = model.requests;
  await pressCommand();
  await expect.poll(() => model.requests.length).toBe(length + 1);
  await pressCommand();
  await expect.poll(() => browser.editable.html()).toBe('<p>ONE <b>TWO</b></p>');
  expect(model.requests.length).toBe(length + 1);
});

test('an answer that comes while the user holds a key waits for it', async () => {
  await editor.focus();
  await display.tool('xdotool', 'type', 'one line');
  await press('ctrl+a');
  model.answer = (text) => ({ content: text.toUpperCase(), delayMs: 500 });
  const { length } = model.requests;
  await pressCommand();
  await expect.poll(() => model.requests.length).toBe(length + 1);
  await display.tool('xdotool', 'keydown', 'ctrl');
  await pause(1500);
  await pasted(() => display.tool('xdotool', 'keyup', 'ctrl'));
  await expect.poll(() => editor.text()).toBe('ONE LINE');
});

test('an answer that comes while its user types elsewhere disturbs neither text', async () => {
  await fillEditable('<p>one</p>');
  model.answer = (text) => ({ content: text.toUpperCase(), delayMs: 3000 });
  const { length } = model.requests;
  await pressCommand();
  await expect.poll(() => model.requests.length).toBe(length + 1);
  await editor.focus();
  await display.tool(
    'xdotool',
    'type',
    '--delay',
    '60',
    'what I write elsewhere while it takes its time, in one go',
  );
  const submit = window.getByRole('button', { name: 'Submit' });
  await submit.waitFor();
  expect(await editor.text()).toBe('what I write elsewhere while it takes its time, in one go');
  expect(await browser.editable.html()).toBe('<p>one</p>');
  await submit.click();
  await expect.poll(() => browser.editable.html()).toBe('<p>ONE</p>');
});

test('what is typed right after the hotkey follows the answer, a snippet too', async () => {
  await fillEditable('<p>one</p>');
  model.answer = (text) => ({ content: text.replace('one', 'ONE'), delayMs: 1500 });
  const { length } = model.requests;
  await pressCommand();
  await expect.poll(() => model.requests.length).toBe(length + 1);
  await press('space', 't', 'w', 'o', 'space');
  await press('semicolon', 'h', 'e', 'l', 'l', 'o');
  await expect.poll(() => browser.editable.text()).toMatch(/^ONE two Hello! Thank you/);
});

test('a shell gets one line without its end, and several only from who has seen them', async () => {
  const terminal = await openTerminal(display);
  await terminal.focus();
  const mark = (text: string) =>
    display.tool('sh', '-c', `printf '%s\\n' "$0" | xclip -selection primary -i >/dev/null 2>&1`, text);
  await mark('ls');
  model.answer = (text) => text.toUpperCase();
  await pressCommand();
  await expect.poll(terminal.text).toBe('LS');
  await mark('ls');
  model.answer = () => 'cd /\nls';
  await pressCommand();
  await window.getByRole('button', { name: 'Submit' }).waitFor();
  expect(await terminal.text()).toBe('LS');
  await press('Escape');
  await terminal.stop();
});

test('Escape on an answer leaves the clipboard alone', async () => {
  await editor.focus();
  await display.tool('xdotool', 'type', "the user's own");
  await press('ctrl+a', 'ctrl+c');
  await fillEditable('<p>one</p>');
  model.answer = (text) => text.replace('one', 'two');
  await press('ctrl+F6');
  await window.getByRole('button', { name: /Fix grammar/ }).click();
  await press('ctrl+Return');
  await window.getByRole('button', { name: 'Submit' }).waitFor();
  await press('Escape');
  await pause(1000);
  expect(await clipboard()).toBe("the user's own");
});

test('a key of a command that is made on another computer works at once, and is free again with it', async () => {
  const elsewhere = await signInElsewhere(program, 'ann@example.org');
  const reply = await elsewhere.post('/secured/ai/commands', {
    name: 'Whisper',
    command: 'Write it small',
    keybind: 'CommandOrControl+Shift+L',
    invokingImediately: true,
  });
  model.answer = (text) => text.replace('ONE', 'one');
  await pause(1500);
  await fillEditable('<p>ONE</p>');
  await press('ctrl+shift+l');
  await expect.poll(() => browser.editable.html()).toBe('<p>one</p>');

  await elsewhere.delete(`/secured/ai/commands/${(reply.body as { data: { id: number } }).data.id}`);
  await pause(1500);
  const { length } = model.requests;
  await fillEditable('<p>TWO</p>');
  await press('ctrl+shift+l');
  await pause(1500);
  expect([model.requests.length, await browser.editable.html()]).toEqual([length, '<p>TWO</p>']);
});

test('an answer whose document has gone meanwhile is left on the clipboard', async () => {
  const other = await openEditor(display);
  await other.focus();
  await display.tool('xdotool', 'type', 'precious');
  await press('ctrl+a');
  model.answer = (text) => ({ content: text.toUpperCase(), delayMs: 1500 });
  const { length } = model.requests;
  await pressCommand();
  await expect.poll(() => model.requests.length).toBe(length + 1);
  await other.stop();
  await expect.poll(clipboard).toBe('PRECIOUS');
});

test('the chat beside the snippet changes it, shows what it changed, and takes it back', async () => {
  await dashboard.getByRole('link', { name: 'My Snippets' }).click();
  await dashboard.getByRole('button', { name: 'Create Snippet' }).click();
  const text = dashboard.locator('.editor-content .ProseMirror').first();
  await text.click();
  await dashboard.keyboard.type('Thanks for the letter');
  await dashboard.getByRole('button', { name: 'Show the AI chat' }).click();
  model.answer = () => '```html\n<p>Dear <strong>[#name#]</strong>, thank you.</p>\n```';
  await dashboard.getByRole('textbox', { name: /Ask AI/ }).fill('Make it formal');
  await dashboard.keyboard.press('Enter');
  await dashboard.getByRole('button', { name: 'Show Difference' }).click();
  const difference = dashboard.getByRole('dialog', { name: /Before vs After/ });
  for (const part of ['Thanks for the letter', 'Dear [#name#], thank you.'])
    await difference.getByText(part).waitFor();
  await dashboard.keyboard.press('Escape');
  await dashboard.getByRole('button', { name: 'Apply' }).click();
  // What is stored, not how the page draws it.
  const html = () =>
    text.evaluate((element) => (element as HTMLElement & { editor: { getHTML(): string } }).editor.getHTML());
  await expect.poll(html).toBe('<p>Dear <strong>[#name#]</strong>, thank you.</p>');
  await dashboard.getByText('25 of 100,000 characters').waitFor();
  await dashboard.getByRole('button', { name: 'Revert' }).click();
  await expect.poll(() => text.innerText()).toBe('Thanks for the letter');
});

test('whoever signs out takes along the text that the window shows', async () => {
  await dashboard.getByRole('button', { name: 'Cancel' }).click();
  await dashboard.getByRole('button', { name: 'Discard' }).click();
  await editor.focus();
  await display.tool('xdotool', 'type', 'confidential');
  await press('ctrl+a', 'ctrl+F6');
  await window.getByText('confidential').waitFor();
  const isOpen = () =>
    display.tool('xdotool', 'search', '--onlyvisible', '--name', 'AI Command').then(
      () => true,
      () => false,
    );
  expect(await isOpen()).toBe(true);
  await dashboard.getByRole('button', { name: 'Profile' }).click();
  await dashboard.getByRole('menuitem', { name: 'Logout' }).click();
  await expect.poll(isOpen).toBe(false);
});
