// The program's paste door by itself, beside a window of its own that asks for pastes. Started by paster.ts.
import { app, BrowserWindow } from 'electron';
import { isTerminalName } from '#main/output/applications.ts';
import { createOutput } from '#main/output/output.ts';
import { waylandInject } from '#main/output/waylandInject.ts';
import { capturedWords } from '#main/paste/capturedWords.ts';
import { openPasteDoor } from '#main/paste/openPasteDoor.ts';
import { systemClipboard } from '#main/ports/systemClipboard.ts';
import { systemForegroundWindow } from '#main/ports/systemForegroundWindow.ts';
import { systemKeySender } from '#main/ports/systemKeySender.ts';
import { getForegroundLinuxClass } from '#main/ports/x11/x11Windows.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { PasterOrder } from './paster.ts';

const { platform } = process;
const foreground = systemForegroundWindow();
const isForegroundTerminal = () => isTerminalName(platform, getForegroundLinuxClass());
const ourWindowHasRealFocus = () => BrowserWindow.getFocusedWindow() !== null;

const keys = systemKeySender();
const output = createOutput({
  platform,
  clipboard: systemClipboard,
  keys,
  windows: foreground,
  waylandInject,
  isForegroundTerminal,
  getForegroundLinuxClass,
  readOsModifiers: () => null,
  ourWindowHasFocus: ourWindowHasRealFocus,
});
let window: BrowserWindow | undefined;
const reports: string[] = [];
const door = openPasteDoor({
  platform,
  isWayland: false,
  clipboard: systemClipboard,
  output,
  keys,
  foreground,
  isForegroundTerminal,
  words: capturedWords(),
  liveWindow: (kind) => (kind === 'QuickAccessWindow' ? window : undefined),
  ourWindowHasRealFocus,
  report: (event) => reports.push(event),
});

const PAGE = 'data:text/html,<title>Ours</title><textarea autofocus></textarea>';

/** As quick access does it: the application in front is remembered, then our window has the keyboard. */
const show = async () => {
  if (!window) {
    window = new BrowserWindow({ width: 500, height: 300, show: false });
    await window.loadURL(PAGE);
  }
  door.capturePasteTarget({ origin: 'quick_access' });
  window.show();
  const isInFront = () =>
    window?.isFocused() === true &&
    foreground.foregroundIsExactWindow({ x11: window.getNativeWindowHandle().readUInt32LE() }) === true;
  return waitUntil(isInFront, 5, 3000);
};

const run = async (order: PasterOrder): Promise<unknown> => {
  if (order.do === 'show') return show();
  const { pieces, fromWindow, stuck, whenBusy } = order;
  const { error, ...result } = {
    error: undefined,
    ...(await door.paste({
      pieces,
      ...(whenBusy && { whenBusy }),
      ...(fromWindow && { origin: 'quick_access', hideWindow: () => void (stuck || window?.hide()) }),
    })),
  };
  return { ...result, ...(error !== undefined && { error: String(error) }) };
};

process.on('message', async ({ id, order }: { id: number; order: PasterOrder }) => {
  try {
    process.send?.({ id, answer: await run(order) });
  } catch (error) {
    process.send?.({ id, error: String(error) });
  }
});
process.on('disconnect', () => process.exit());
await app.whenReady();
await systemClipboard.readText();
process.send?.({ id: 0 });
