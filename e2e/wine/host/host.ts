/** The program's joints on Windows, by themselves, beside a Notepad. Started by ../wine.ts; takes its orders over TCP. */
import { EventEmitter } from 'node:events';
import { appendFileSync } from 'node:fs';
import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import { joinAi } from '#main/ai/joinAi.ts';
import { joinExpansion } from '#main/expansion.ts';
import { joinHelper } from '#main/helper/joinHelper.ts';
import { createHotkeys } from '#main/hotkeys/hotkeys.ts';
import { addLogSink } from '#main/log.ts';
import { snippet } from '#main/matcher/matcherRig.fake.ts';
import { connectPages } from '#main/pages.ts';
import { joinPaste } from '#main/paste/joinPaste.ts';
import { systemGlobalShortcuts } from '#main/ports/globalShortcuts.ts';
import { systemClipboard } from '#main/ports/systemClipboard.ts';
import type { Program } from '#main/program.ts';
import { watchToggle } from '#main/shell/messages/watchToggle.ts';
import { showWindow } from '#main/shell/windows/showing.ts';
import type { ActivationMode, AICommandWindowData, MainErrorReport, Resource } from '#shared/records.ts';
import type { WindowKind } from '#shared/windows.ts';
import { AI_KEYS, ANSWER, HOTKEY, SNIPPETS } from '../texts.ts';
import { BrowserWindow } from './electron.ts';
import { readText, user32, writeText } from './user32.ts';

const [port, logFile] = process.argv.slice(2);
const log = (level: string, line: string) =>
  appendFileSync(logFile!, `${Date.now() % 100_000} ${level} ${line}\n`);
addLogSink(log);

const snippets: Resource[] = SNIPPETS.map(([trigger, value], index) =>
  snippet(trigger, { id: index + 1, value }),
);
const cache = {
  getAllResources: () => snippets,
  getResource: () => null,
  hasAny: () => true,
  usageCounts: () => new Map(),
  touchUsage() {},
  touchUsageForExecution() {},
  getCurrentUserId: () => null,
  triggerKeySteps: () => [],
  getResourcesByKey: (key: string) => snippets.filter((snippet) => snippet.key === key),
};

const shown = new Map<WindowKind, BrowserWindow>();
const open = (kind: WindowKind) => {
  const window = shown.get(kind) ?? new BrowserWindow(kind);
  shown.set(kind, window);
  return window;
};
const state = { session: 0, graceUntil: 0, pinned: false, hidesOnBlur: false, ignoresNextBlur: false };
const display = { id: 1, workArea: { x: 0, y: 0, width: 1280, height: 800 } };

const pages: Partial<Record<string, (payload: never) => void>> = {};
pages.TriggerAbortNotice = (notice: { reason: string }) => log('info', `no word: ${notice.reason}`);
connectPages((_, name, payload) => pages[name]?.(payload as never));

const program = {
  userDataFolder: '.',
  cache,
  cacheEvents: new EventEmitter(),
  clipboard: systemClipboard,
  hotkeys: createHotkeys({ shortcuts: systemGlobalShortcuts, refused() {} }),
  windows: {
    live: (kind: WindowKind) => shown.get(kind),
    open: async (kind: WindowKind) => open(kind),
    async reveal(kind: WindowKind, { notice, payload }: { notice?: string; payload?: never }) {
      if (notice) pages[notice]?.(payload as never);
      open(kind).setText('');
      await showWindow(open(kind) as never, { state, isCurrent: () => true, focus: true });
      return true;
    },
    hide: (kind: WindowKind) => shown.get(kind)?.hide(),
    refreshAfterPaste() {},
    keepOpen() {},
    displays: { cursor: () => ({ x: 0, y: 0 }), underCursor: () => display, byId: () => display },
  },
  profile: () => undefined,
  isQuitting: () => false,
  ourWindowHasRealFocus: () => [...shown.values()].some((window) => window.isFocused()),
  systemIdleSec: () => -1,
  report() {},
  reportError: ({ from, error }: MainErrorReport) => log('error', `${from}: ${error}`),
} as unknown as Program;

const expansion = joinExpansion(program, {
  async openPicker() {
    paste.door.capturePasteTarget({ origin: 'picker' });
    await program.windows.reveal('MultipleResourcesWindow', {});
  },
});
const paste = joinPaste(program, expansion);
const helper = joinHelper(program, expansion);
const ai = joinAi(program, expansion, { ...paste, ...helper });
const areas = [paste, ai];

const told = { 'ptt-down': 0, 'ptt-up': 0, 'session-change': 0 };
for (const kind of ['ptt-down', 'ptt-up', 'session-change'] as const)
  helper.native.on(kind, () => {
    told[kind] += 1;
  });

/** What the dashboard does: it finds the snippet and sends it back. */
pages.ExecuteResourceRequest = (request: { resourceKeyIdentifier: string; captureSeq: number }) => {
  const resource = snippets.find(({ key }) => key === request.resourceKeyIdentifier);
  if (resource) paste.sends.pasteResolvedResource({ resource, ...request } as never);
};
pages.AICommandWindowData = ({ selectedText }: AICommandWindowData) => {
  setTimeout(async () => {
    const value = { text: ANSWER(selectedText ?? ''), html: '', rtf: '' };
    if (await ai.requests.mayInsertAICommandAnswer(value))
      ai.sends.pasteAICommandResult({ resource: { value } } as never);
  }, 50);
};

const notepad = () => user32.findWindow('Notepad', null);
const field = () => user32.findChild(notepad(), null, 'Edit', null);

const ORDERS = {
  /** Snippets come by typing, or by a hotkey. */
  activate: (activationMode: ActivationMode) =>
    toggles.applyWatchToggle({ state: true, hotkey: HOTKEY, triggersState: { activationMode } }),
  text: () => readText(field()),
  clear() {
    writeText(field(), '');
    if (user32.foreground() !== notepad()) user32.setForeground(notepad());
  },
  async quickAccess() {
    await paste.openQuickAccess();
    const resource = snippets[0]!;
    paste.sends.pasteResolvedResource({ resource, resourceKeyIdentifier: '', quickAccess: true } as never);
  },
  inFront: () => [...shown].find(([, window]) => window.isFocused())?.[0] ?? '',
  windowText: (kind: WindowKind) => shown.get(kind)?.getText(),
  hide: (kind: WindowKind) => shown.get(kind)?.hide(),
  copy: (text: string) => systemClipboard.write({ text }),
  clipboard: () => systemClipboard.readText(),
  clipboardFormats: (names: string[]) => names.filter((name) => user32.hasFormat(user32.formatNamed(name))),
  /** The program hangs while it holds the user's keys; answers what the Notepad holds by then. */
  hang(ms: number) {
    expansion.output.holdKeysUntil(() => false);
    const until = performance.now() + ms;
    while (performance.now() < until);
    return readText(field());
  },
  told: () => told,
  diagnostics: () => expansion.matcher.getDiagnostics(),
  helperIsReady: () => helper.native.isReady(),
};
export type Orders = typeof ORDERS;

const toggles = watchToggle({
  matcher: expansion.matcher,
  setAccountPrefix() {},
  switched(toggle) {
    for (const area of areas) area.switched(toggle);
    program.hotkeys.bindAll();
  },
});
toggles.applyWatchToggle({ state: true, hotkey: HOTKEY });
ai.sends.replaceAICommandList([
  {
    id: 1,
    name: 'Answer',
    command: 'Answer',
    keybinds: [AI_KEYS],
    user_id: 1,
    invokingImediately: true,
    billingType: 'user',
    modelTier: 'rapid',
  },
]);
helper.started();

const socket = connect(Number(port), '127.0.0.1');
createInterface({ input: socket }).on('line', async (line) => {
  const { id, order, words } = JSON.parse(line);
  const answer = await Promise.resolve()
    .then(() => (ORDERS[order as keyof Orders] as (...words: unknown[]) => unknown)(...words))
    .then(
      (value) => ({ value }),
      (error) => ({ error: String(error.stack ?? error) }),
    );
  socket.write(`${JSON.stringify({ id, ...answer })}\n`);
});
socket.on('close', () => process.exit());
socket.on('error', () => process.exit());
