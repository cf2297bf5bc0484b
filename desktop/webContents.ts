import { EventEmitter, once } from 'node:events';
import { readFileSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import type { WebContents as ElectronWebContents, WindowOpenHandlerResponse } from 'electron';
import { cancellable } from './cancellable.ts';
import type { Browser } from './chromium/browser.ts';
import {
  LoadError,
  linkPage,
  type PageLink,
  type PageOfWindow,
  type PageScripts,
} from './chromium/pageLink.ts';
import { answerRequest, deliverMessage } from './ipcMain.ts';
import { nativeImage } from './nativeImage.ts';
import { noteTheme } from './nativeTheme.ts';
import { Notification } from './notification.ts';
import type { FromPage } from './page/messages.ts';
import type { PageNotice } from './page/pageNotices.ts';
import type { Card } from './page/watchCard.ts';
import { pictureFile } from './pictureFile.ts';

type WindowOpenHandler = (details: { url: string }) => WindowOpenHandlerResponse;

/** The build puts the preload's form for this layer beside the one for Electron. */
const readScripts = ({ preload, transparent }: WebContentsOwner): PageScripts | undefined =>
  preload
    ? {
        page: readFileSync(new URL('./pageWorld.js', import.meta.url), 'utf8'),
        transparent,
        preload: readFileSync(preload.replace(/\.c?js$/, '.page.js'), 'utf8'),
      }
    : undefined;

const PAINTED_WITHIN_MS = 3000;
const PAINTED = 'new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => done())))';

let lastId = 0;

export interface WebContentsOwner {
  preload: string | undefined;
  transparent: boolean;
  backgroundColor: string | undefined;
  backgroundThrottling: boolean;
  wantsToClose(): void;
  /** A key chord that the page has no use for. */
  pressed(chord: string): void;
  /** What the page paints, in a transparent window. */
  paints(card: Card | undefined): void;
  /** The browser has closed the window without asking. */
  lost(): void;
}

const ARGB = /^#([0-9a-f]{2})?([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})$/i;

const readColor = (text: string) => {
  const [, a = 'ff', r, g, b] = ARGB.exec(text) ?? [];
  if (!r || !g || !b) return undefined;
  const part = (hex: string) => Number.parseInt(hex, 16);
  return { r: part(r), g: part(g), b: part(b), a: part(a) / 255 };
};

type Offered =
  | 'id'
  | 'loadURL'
  | 'send'
  | 'executeJavaScript'
  | 'reload'
  | 'setBackgroundThrottling'
  | 'getURL'
  | 'isDestroyed'
  | 'invalidate'
  | 'isLoading'
  | 'focus';

/** The page inside a window. */
export class WebContents extends EventEmitter implements Pick<ElectronWebContents, Offered> {
  readonly id: number;
  readonly #owner: WebContentsOwner;
  #link: PageLink | undefined;
  /** What was asked for before the window existed. */
  #waiting: ((link: PageLink) => void)[] = [];
  #url = '';
  #destroyed = false;
  #loading = false;
  #visible = false;
  #awake = false;
  #paintsAhead = false;
  #openHandler: WindowOpenHandler = () => ({ action: 'deny' });
  /** What the page has said on the desktop and may take back. */
  readonly #notices = new Map<number, Notification>();

  constructor(owner: WebContentsOwner) {
    super();
    lastId += 1;
    this.id = lastId;
    this.#owner = owner;
  }

  /** Runs while the window's first, empty page still waits to load. */
  attach({ devtools }: Browser, page: PageOfWindow): void {
    const link = linkPage(devtools, page, readScripts(this.#owner), {
      message: (message) => void this.#receive(message),
      sync: (name, args) => deliverMessage(this.#event({ returnValue: undefined }), name, args),
      mayNavigate: (url, isRedirect) => {
        if (!isRedirect && url === this.#url.split('#')[0]) return true;
        const event = cancellable({ url, isMainFrame: true, isSameDocument: false });
        this.emit(isRedirect ? 'will-redirect' : 'will-navigate', event, url);
        return !event.defaultPrevented;
      },
      navigated: (url, inPage) => {
        this.#url = url;
        this.#loading ||= !inPage;
        this.emit(inPage ? 'did-navigate-in-page' : 'did-navigate', {}, url);
      },
      domReady: () => this.emit('dom-ready', {}),
      loaded: () => {
        this.#loading = false;
        this.emit('did-finish-load', {});
      },
      opensWindow: (url) => void this.#openHandler({ url }),
      wantsToClose: () => this.#owner.wantsToClose(),
      console: (level, message, sourceId, lineNumber) =>
        this.emit('console-message', { level, message, sourceId, lineNumber }),
      gone: () => this.#owner.lost(),
      crashed: () => this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 }),
    });
    this.#link = link;
    const color = readColor(this.#owner.backgroundColor ?? '');
    if (color) link.call('Emulation.setDefaultBackgroundColorOverride', { color }).catch(() => {});
    for (const use of this.#waiting.splice(0)) use(link);
  }

  #whenLinked(): Promise<PageLink> {
    return this.#link
      ? Promise.resolve(this.#link)
      : new Promise((resolve) => {
          this.#waiting.push(resolve);
        });
  }

  #event<Details extends object>(details: Details) {
    const senderFrame = { url: this.#url, parent: null, top: null, routingId: 1 };
    return { sender: this, senderFrame, frameId: 1, processId: this.id, ...details };
  }

  async #receive(message: FromPage) {
    if (message.kind === 'theme') return noteTheme(message.dark);
    if (message.kind === 'chord') return this.#owner.pressed(message.chord);
    if (message.kind === 'card') return this.#owner.paints(message.card);
    if (message.kind === 'desktopNotice') return this.#notify(message.id, message.notice);
    const { name, args } = message;
    if (message.kind === 'send') {
      deliverMessage(this.#event({}), name, args);
      return;
    }
    const { id } = message;
    try {
      this.#link?.post({ kind: 'answer', id, value: await answerRequest(this.#event({}), name, args) });
    } catch (error) {
      const text = error instanceof Error ? `${error.name}: ${error.message}` : String(error);
      this.#link?.post({ kind: 'answer', id, error: `Error invoking remote method '${name}': ${text}` });
    }
  }

  #notify(id: number, said: PageNotice | undefined) {
    this.#notices.get(id)?.close();
    this.#notices.delete(id);
    if (!said) return;
    const notice = new Notification({ ...said, icon: pictureFile(said.icon) });
    this.#notices.set(id, notice);
    for (const end of ['close', 'failed']) notice.once(end, () => this.#notices.delete(id));
    notice.show();
  }

  async loadURL(url: string): Promise<void> {
    this.#loading = true;
    const gone = new Promise<never>((_, reject) => {
      this.once('destroyed', () => reject(new LoadError('ERR_FAILED', url)));
    });
    try {
      const link = await Promise.race([this.#whenLinked(), gone]);
      const loaded = new Promise<void>((resolve) => {
        this.once('did-finish-load', () => resolve());
      });
      await Promise.race([link.navigate(url).then(() => loaded), gone]);
    } catch (error) {
      this.#loading = false;
      if (!this.#destroyed) this.emit('did-fail-load', {}, -2, (error as LoadError).code, url, true);
      throw error;
    }
  }

  send(name: string, ...args: unknown[]): void {
    this.#link?.post({ kind: 'notice', name, args });
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    const link = await this.#whenLinked();
    await link.ready;
    const { result, exceptionDetails } = await link.call<{
      result: { value: unknown };
      exceptionDetails?: { text: string; exception?: { description?: string } };
    }>('Runtime.evaluate', { expression: code, userGesture, awaitPromise: true, returnByValue: true });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  async capturePage() {
    const link = await this.#whenLinked();
    const { data } = await link.call<{ data: string }>('Page.captureScreenshot', { format: 'png' });
    return nativeImage.createFromBuffer(Buffer.from(data, 'base64'));
  }

  /** Settles when the browser has done it. */
  async focus(): Promise<void> {
    await this.#link?.call('Page.bringToFront').catch(() => {});
  }

  reload(): void {
    this.#loading = true;
    void this.#whenLinked().then((link) => link.reload());
  }

  /** Paints, though hidden, and returns when something is there, or when a user should no longer wait for it. */
  async paintAhead(): Promise<void> {
    this.#paintsAhead = true;
    this.#keepAwake();
    const painted = once(this, 'dom-ready').then(() => this.executeJavaScript(PAINTED));
    await Promise.race([painted.catch(() => {}), pause(PAINTED_WITHIN_MS)]);
    this.#paintsAhead = false;
    this.#keepAwake();
  }

  noteVisible(visible: boolean): void {
    this.#visible = visible;
    this.#keepAwake();
  }

  setBackgroundThrottling(allowed: boolean): void {
    this.#owner.backgroundThrottling = allowed;
    this.#keepAwake();
  }

  /** A hidden page stands still unless the program wants it to go on painting. */
  #keepAwake() {
    const awake = !this.#visible && (this.#paintsAhead || !this.#owner.backgroundThrottling);
    if (awake === this.#awake) return;
    this.#awake = awake;
    void this.#whenLinked().then((link) =>
      link.call('Emulation.setFocusEmulationEnabled', { enabled: awake }).catch(() => {}),
    );
  }

  getURL = () => this.#url;
  isDestroyed = () => this.#destroyed;
  isLoading = () => this.#loading;
  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.#openHandler = handler;
  }
  invalidate(): void {}

  /** Only the window ends its page. */
  dispose(): void {
    this.#destroyed = true;
    this.#link?.close();
    this.#waiting = [(link) => link.close()];
    this.emit('destroyed');
  }
}
