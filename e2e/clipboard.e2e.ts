import { type ChildProcess, execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { waitUntil } from '#shared/waitUntil.ts';
import { ClipboardItem, clipboard } from '../desktop/clipboard.ts';
import { xDisplay } from '../desktop/x11/xDisplay.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { startExpander } from './harness/expander.ts';

const run = promisify(execFile);
let display: Display;
const copies: ChildProcess[] = [];

const paste = async (...options: string[]) => {
  const args = ['-selection', 'clipboard', '-o', ...options];
  return (await run('xclip', args, { env: display.env, encoding: 'buffer', maxBuffer: 2 ** 26 })).stdout;
};

const clipboardOwner = async () => {
  const { atom, x } = await xDisplay();
  const selection = await atom('CLIPBOARD');
  return new Promise<number>((resolve) => x.GetSelectionOwner(selection, (_, id) => resolve(id)));
};

/** Copies in another application, which keeps running to answer for it. */
const copyElsewhere = async (data: string | Buffer, ...options: string[]) => {
  const before = await clipboardOwner();
  const child = execFile('xclip', ['-quiet', '-selection', 'clipboard', '-i', ...options], {
    env: display.env,
  });
  copies.push(child);
  child.stdin?.end(data);
  // The tool prints before its request has reached the display.
  expect(await waitUntil(async () => (await clipboardOwner()) !== before, 5, 5000)).toBe(true);
};

beforeAll(async () => {
  display = await startDisplay();
  process.env.DISPLAY = display.name;
});

afterAll(async () => {
  for (const child of copies) child.kill();
  await display.stop();
});

const longText = 'Grüße 🎉\n'.repeat(60_000);
const image = Buffer.alloc(1_500_000, 'png');

test('other applications paste every format of one copy, long ones too', async () => {
  await clipboard.write([
    new ClipboardItem({
      'text/plain': longText,
      'text/html': '<b>Grüße</b>',
      'text/rtf': '{\\rtf1 x}',
      'image/png': new Blob([image]),
    }),
  ]);
  expect((await paste()).toString() === longText).toBe(true);
  expect((await paste('-t', 'text/html')).toString()).toBe('<meta charset="utf-8"><b>Grüße</b>');
  expect((await paste('-t', 'application/rtf')).toString()).toBe('{\\rtf1 x}');
  expect((await paste('-t', 'image/png')).equals(image)).toBe(true);
  expect((await paste('-t', 'TARGETS')).toString()).toContain('image/png');
  expect(await clipboard.readText()).toBe(longText);
});

test('reads what another application has copied, also right after an own copy', async () => {
  await clipboard.writeText('mine');
  await copyElsewhere(longText);
  expect((await clipboard.readText()) === longText).toBe(true);

  await copyElsewhere(image, '-t', 'image/png');
  const [item] = await clipboard.read();
  expect(item?.types).toEqual(['image/png']);
  expect(Buffer.from(await (await item!.getType('image/png')).arrayBuffer()).equals(image)).toBe(true);
  expect(await clipboard.readText()).toBe('');
});

test('what the user copies while we write is not lost', async () => {
  const display = await xDisplay();
  const [elsewhere, selection] = [display.createWindow(), await display.atom('CLIPBOARD')];
  const now = () =>
    new Promise<number>((resolve) => {
      const stop = display.onEvent((event) => {
        if (event.wid !== elsewhere) return;
        stop();
        resolve(event.time as number);
      });
      display.x.ChangeProperty(0, elsewhere, selection, selection, 32, []);
    });
  const started = await now();
  await clipboard.writeText('snippet');
  while ((await now()) < started + 5);
  const pressedAt = await now();
  while ((await now()) < pressedAt + 5);
  await clipboard.writeText('copied before');
  // The application gets round to it only now.
  display.x.SetSelectionOwner(elsewhere, selection, pressedAt);
  await now();
  expect(await clipboardOwner()).toBe(elsewhere);
});

test('the mouse selection and the clipboard hold texts of their own', async () => {
  await clipboard.writeText('clipboard');
  await clipboard.selection.writeText('selection');
  expect((await display.tool('xclip', '-selection', 'primary', '-o')).toString()).toBe('selection');
  expect((await paste()).toString()).toBe('clipboard');
  clipboard.clear();
  expect(await clipboard.read()).toEqual([]);
  expect(await clipboard.selection.readText()).toBe('selection');
});

test('a text copied right after the clipboard was emptied stays', async () => {
  await clipboard.writeText('before');
  clipboard.clear();
  await clipboard.writeText('after');
  expect((await paste()).toString()).toBe('after');
});

test('cells and drawings of an office are still that after a snippet, not only their picture', async () => {
  const office = (name: string) => `application/x-openoffice-${name};windows_formatname="Star (XML)"`;
  const own = [...['embed-source-xml', 'objectdescriptor-xml', 'drawing'].map(office), 'text/richtext'];
  const copied = Object.fromEntries(own.map((type) => [type, `the ${type}`]));
  await clipboard.write([
    new ClipboardItem({ 'text/plain': '1', 'image/png': new Blob([image]), ...copied }),
  ]);
  const owner = await clipboardOwner();
  const expander = await startExpander(display);
  try {
    await expander.expand('snippet');
    await expect.poll(async () => (await paste()).toString()).toBe('1');
    expect(await clipboardOwner()).not.toBe(owner);
    for (const type of own) expect((await paste('-t', type)).toString()).toBe(copied[type]);
  } finally {
    await expander.stop();
  }
});

test.each([
  ['waits for the picture of a large sheet, which an office tries in vain to make', '<td>1</td>', 60_000],
  ['takes the picture of formatted cells away', `<td bgcolor="#dde8cb">${'<b>1</b>'.repeat(30)}</td>`, 4500],
])('no snippet %s', async (_, cell, count) => {
  const cells = `<table>${`<tr>${cell}</tr>`.repeat(count)}</table>`;
  const own = 'application/x-openoffice-embed-source-xml;windows_formatname="Star (XML)"';
  await clipboard.write([
    new ClipboardItem({
      'text/plain': '1',
      'text/html': cells,
      'image/png': new Blob([image]),
      'application/x-openoffice-dif;windows_formatname="DIF"': 'the DIF',
      [own]: 'the formulas',
    }),
  ]);
  const expander = await startExpander(display);
  try {
    await expander.expand('snippet');
    await expect.poll(async () => (await paste()).toString()).toBe('1');
    expect((await paste('-t', 'text/html')).toString()).toBe(cells);
    expect((await paste('-t', own)).toString()).toBe('the formulas');
    expect((await paste('-t', 'TARGETS')).toString().includes('image/png')).toBe(count < 10_000);
  } finally {
    await expander.stop();
  }
});
