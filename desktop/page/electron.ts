/** What the preload gets for `import … from 'electron'`. */
import type { ContextBridge, ExecutionScript, IpcRenderer, IpcRendererEvent } from 'electron';
import { connectWorlds } from './connectWorlds.ts';
import { keepMenuToFields } from './fieldMenu.ts';
import { watchMenuKeys } from './menuKeys.ts';
import type { FromPage, ToPage } from './messages.ts';
import { type PageNotice, replaceNotices } from './pageNotices.ts';
import { watchCard } from './watchCard.ts';

type Listener = (event: IpcRendererEvent, ...args: unknown[]) => void;

const { channel, sync, transparent, process: facts } = PAGE_CONTEXT;
const page = connectWorlds({ to: channel.page, from: channel.preload });

Object.assign(globalThis, { process: facts });

export const contextBridge = {
  executeInMainWorld: ({ func, args = [] }: ExecutionScript) => page.call(func.toString(), ...args),
} satisfies Partial<ContextBridge>;

const listeners = new Map<string, Set<Listener>>();
const calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
let lastCall = 0;

const post = (message: FromPage) => sendToMain(JSON.stringify(message));

export const ipcRenderer = {
  send: (name: string, ...args: unknown[]) => post({ kind: 'send', name, args }),
  sendSync(name: string, ...args: unknown[]) {
    const request = new XMLHttpRequest();
    request.open('POST', sync.url, false);
    request.send(JSON.stringify({ secret: sync.secret, name, args }));
    return (JSON.parse(request.responseText) as { value?: unknown }).value;
  },
  invoke: (name: string, ...args: unknown[]) =>
    new Promise<unknown>((resolve, reject) => {
      lastCall += 1;
      calls.set(lastCall, { resolve, reject });
      post({ kind: 'invoke', id: lastCall, name, args });
    }),
  on(name: string, listener: Listener) {
    listeners.set(name, (listeners.get(name) ?? new Set()).add(listener));
    return ipcRenderer as unknown as IpcRenderer;
  },
  removeListener(name: string, listener: Listener) {
    listeners.get(name)?.delete(listener);
    return ipcRenderer as unknown as IpcRenderer;
  },
} satisfies Partial<Record<keyof IpcRenderer, unknown>>;

const receive = (message: ToPage) => {
  if (message.kind === 'notice') {
    for (const listener of [...(listeners.get(message.name) ?? [])]) {
      listener({} as IpcRendererEvent, ...message.args);
    }
    return;
  }
  const call = calls.get(message.id);
  calls.delete(message.id);
  if (message.error === undefined) call?.resolve(message.value);
  else call?.reject(new Error(message.error));
};
Object.assign(globalThis, { receiveFromMain: receive });

const dark = matchMedia('(prefers-color-scheme: dark)');
const tellTheme = () => post({ kind: 'theme', dark: dark.matches });
dark.addEventListener('change', tellTheme);
tellTheme();

watchMenuKeys((chord) => post({ kind: 'chord', chord }));
keepMenuToFields();
page.call(replaceNotices.toString(), {
  show: (id: number, notice: PageNotice) => post({ kind: 'desktopNotice', id, notice }),
  close: (id: number) => post({ kind: 'desktopNotice', id }),
});
if (transparent) watchCard((card) => post({ kind: 'card', card }));
