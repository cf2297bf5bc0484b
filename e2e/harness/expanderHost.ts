// The program's expansion by itself: pastes into the application in front when told to. Started by expander.ts.

import { isTerminalName } from '#main/output/applications.ts';
import { createOutput } from '#main/output/output.ts';
import { waylandInject } from '#main/output/waylandInject.ts';
import type { ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import { systemClipboard } from '#main/ports/systemClipboard.ts';
import { systemForegroundWindow } from '#main/ports/systemForegroundWindow.ts';
import { systemKeySender } from '#main/ports/systemKeySender.ts';
import { getForegroundLinuxClass } from '#main/ports/x11/x11Windows.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { ExpanderOrder } from './expander.ts';

const keys = systemKeySender();
const windows = systemForegroundWindow();
const output = createOutput({
  platform: process.platform,
  clipboard: systemClipboard,
  keys,
  windows,
  waylandInject,
  isForegroundTerminal: () => isTerminalName(process.platform, getForegroundLinuxClass()),
  getForegroundLinuxClass,
  readOsModifiers: () => null,
  ourWindowHasFocus: () => false,
});

/** Where the trigger was typed, when that is told apart from the expansion. */
let aim: ForegroundWindowRef | null = null;

/** As the matcher does it: the application deletes the typed trigger while the clipboard is prepared. */
const expand = ({ value, typed, type }: Extract<ExpanderOrder, { do: 'expand' }>) => {
  const target = aim ?? windows.captureForegroundWindow();
  aim = null;
  keys.tapAll(...output.takeBack(typed));
  return output.expandResourceValue(value, {
    type,
    target,
    allowOwnWindow: true,
    fast: true,
  });
};

const copy = ({ text, html, rtf, png, uris, isSecret }: Extract<ExpanderOrder, { do: 'copy' }>) =>
  systemClipboard.write({
    text,
    html,
    rtf,
    image: png ? { type: 'image/png', data: new Blob([Buffer.from(png, 'base64')]) } : null,
    isSecret,
    ...(uris && { files: { 'text/uri-list': new Blob([uris]) } }),
  });

const read = async () => {
  const { html, rtf, image, files, isSecret = false } = await systemClipboard.readRich();
  const uris = (await files?.['text/uri-list']?.text()) ?? '';
  const png = image && Buffer.from(await image.data.arrayBuffer()).toString('base64');
  return { text: await systemClipboard.readText(), html, rtf, png, uris, isSecret };
};

/** The least that any program must do: the same keys, with the text on the clipboard already. */
const minimum = (typed: number) => {
  keys.repeat('backspace', typed);
  keys.tap('leftControl', 'v');
};

/** The least for a word and a hotkey: select the word, have it copied, read it, put the text there, paste. */
const hotkeyMinimum = async (text: string) => {
  const before = await systemClipboard.readText();
  keys.tap('leftControl', 'left');
  keys.tap('leftShift', 'leftControl', 'right');
  keys.tap('leftControl', 'c');
  const hasCopied = async () => (await systemClipboard.readText()) !== before;
  await waitUntil(hasCopied, 2, 2000);
  await systemClipboard.write({ text });
  keys.tap('leftControl', 'v');
};

const run = (order: ExpanderOrder): unknown => {
  if (order.do === 'expand') return expand(order);
  if (order.do === 'aim') {
    aim = windows.captureForegroundWindow();
    return undefined;
  }
  if (order.do === 'copy') return copy(order);
  if (order.do === 'minimum') return minimum(order.typed);
  if (order.do === 'hotkeyMinimum') return hotkeyMinimum(order.text);
  return read();
};

process.on('message', async ({ id, order }: { id: number; order: ExpanderOrder }) => {
  const startedAt = performance.timeOrigin + performance.now();
  try {
    process.send?.({ id, answer: await run(order), startedAt });
  } catch (error) {
    process.send?.({ id, error: String(error) });
  }
});
// Whoever started it may have failed.
process.on('disconnect', () => process.exit());
// The first answer shows that the display is there.
await systemClipboard.readText();
process.send?.({ id: 0 });
