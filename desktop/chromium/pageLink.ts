/** Connects one window's page: its preload, its messages, where it goes and when it wants to close. */
import { randomUUID } from 'node:crypto';
import type { FromPage, ToPage } from '../page/messages.ts';
import type { Devtools, Params } from './devtools.ts';

/** The preload's own world: what is added here stays out of the page's reach. */
const WORLD = 'preload';
/** Answered here and never looked up: requests to it don't leave the browser. */
const SYNC_URL = 'https://preload.invalid/';
/** What a preload says last. */
const PRELOADED = 'preloaded';
/**
 * Without a listener the browser closes the window by itself; the program decides about that. Nobody asks before the
 * page goes elsewhere: such a question stops every page of the process, and what is pressed there meanwhile is lost.
 */
const ASK_BEFORE_CLOSING = `
  var ask = (event) => event.preventDefault();
  addEventListener('beforeunload', ask);
  navigation.addEventListener('navigate', ({ destination }) => {
    if (destination.sameDocument) return;
    removeEventListener('beforeunload', ask);
    // The page may have to stay, and the question with it.
    setTimeout(() => addEventListener('beforeunload', ask));
  });`;
/** What Electron lets every page do. */
const PERMISSIONS = ['audioCapture', 'clipboardReadWrite', 'clipboardSanitizedWrite', 'notifications'];

export interface PageEvents {
  message(message: FromPage): void;
  /** A question that the page waits for. */
  sync(name: string, args: unknown[]): unknown;
  /** Answers whether the page may go there. */
  mayNavigate(address: string, isRedirect: boolean): boolean;
  /** A new document, or only another place in the same one. */
  navigated(address: string, inPage: boolean): void;
  domReady(): void;
  loaded(): void;
  opensWindow(address: string): void;
  wantsToClose(): void;
  console(level: 'debug' | 'info' | 'warning' | 'error', text: string, source: string, line: number): void;
  crashed(): void;
  /** The window was closed by the browser. */
  gone(): void;
}

export interface PageLink {
  /** Settles when there is a document that lasts; the first page may still have been on its way. */
  ready: Promise<void>;
  call: <Answer = Params>(method: string, params?: Params) => Promise<Answer>;
  navigate(address: string): Promise<void>;
  reload(): void;
  post(message: ToPage): void;
  close(): void;
}

export interface PageOfWindow {
  session: string;
  target: string;
  /** The empty page that the window begins with. Nothing is told about it. */
  blank: string;
}

export interface PageScripts {
  page: string;
  preload: string;
  /** The window is to be cut to what its page paints. */
  transparent: boolean;
}

export class LoadError extends Error {
  readonly code: string;
  constructor(code: string, address: string) {
    super(`${code} loading '${address}'`);
    this.code = code;
  }
}

interface PausedRequest {
  requestId: string;
  request: Params;
  frameId: string;
  /** Set when a server has sent the page on. */
  redirectedRequestId?: string;
}

interface PageContext {
  blank: string;
  [fact: string]: unknown;
}

const withContext = (context: PageContext, script: string) =>
  `(PAGE_CONTEXT => { if (location.href.startsWith(PAGE_CONTEXT.blank)) return;\n${script}\n})(${JSON.stringify(context)})`;

const LEVELS: Record<string, 'debug' | 'info' | 'warning' | 'error'> = {
  debug: 'debug',
  warning: 'warning',
  error: 'error',
  assert: 'error',
};

export const linkPage = (
  devtools: Devtools,
  { session, target, blank }: PageOfWindow,
  scripts: PageScripts | undefined,
  events: PageEvents,
): PageLink => {
  const call = <Answer = Params>(method: string, params: Params = {}) =>
    devtools.call<Answer>(method, params, session);
  /** For calls whose failure means that the page is gone. */
  const tell = (method: string, params?: Params) => void call(method, params).catch(() => {});
  const ends: (() => void)[] = [];
  const on = (event: string, listener: (params: never) => void) => {
    ends.push(
      devtools.on(event, (params, from) => {
        if (from === session) listener(params as never);
      }),
    );
  };

  /** The preload's world in the present document, if it has one. */
  let preload: number | undefined;
  let closing = false;
  let isBlank = true;
  /** The present document's preload has run to its end. */
  let isPreloaded = false;
  let navigating = 0;
  const secret = randomUUID();

  on(
    'Runtime.executionContextCreated',
    ({ context }: { context: { id: number; name: string; auxData: Params } }) => {
      if (context.name === WORLD && context.auxData.frameId === target) preload = context.id;
    },
  );
  on('Runtime.executionContextDestroyed', ({ executionContextId }: { executionContextId: number }) => {
    if (executionContextId === preload) preload = undefined;
  });
  on('Runtime.executionContextsCleared', () => {
    preload = undefined;
  });
  on(
    'Runtime.bindingCalled',
    ({ payload, executionContextId }: { payload: string; executionContextId: number }) => {
      if (executionContextId !== preload) return;
      if (payload === PRELOADED) isPreloaded = true;
      else events.message(JSON.parse(payload) as FromPage);
    },
  );

  const answerSync = (body: string): unknown => {
    const question = JSON.parse(body) as { secret: string; name: string; args: unknown[] };
    if (question.secret !== secret) return undefined;
    return events.sync(question.name, question.args);
  };

  on('Fetch.requestPaused', ({ requestId, request, frameId, redirectedRequestId }: PausedRequest) => {
    const isRedirect = redirectedRequestId !== undefined;
    const url = String(request.url);
    if (url === SYNC_URL) {
      let value: unknown;
      try {
        value = answerSync(String(request.postData));
      } catch {
        // The page gets no value: it must not stand still.
      }
      tell('Fetch.fulfillRequest', {
        requestId,
        responseCode: 200,
        responseHeaders: [{ name: 'Access-Control-Allow-Origin', value: '*' }],
        body: Buffer.from(JSON.stringify({ value })).toString('base64'),
      });
    } else if (frameId === target && (isRedirect || !navigating) && !events.mayNavigate(url, isRedirect)) {
      tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    } else {
      tell('Fetch.continueRequest', { requestId });
    }
  });

  /** The browser takes the page elsewhere by itself, and asks first. */
  let leaving = false;
  let staysOpen = false;
  on('Page.frameStartedNavigating', ({ frameId }: { frameId: string }) => {
    if (frameId === target) leaving = true;
  });
  on('Page.frameStoppedLoading', ({ frameId }: { frameId: string }) => {
    if (frameId === target) leaving = false;
  });
  on('Page.javascriptDialogOpening', ({ type }: { type: string }) => {
    if (type !== 'beforeunload') return tell('Page.handleJavaScriptDialog', { accept: type === 'alert' });
    const leaves = closing || leaving || navigating > 0;
    leaving = false;
    staysOpen = !leaves;
    tell('Page.handleJavaScriptDialog', { accept: leaves });
  });
  on('Page.javascriptDialogClosed', () => {
    if (!staysOpen) return;
    staysOpen = false;
    // Not before: the browser brings its window forward once more when a dialog goes. It has done so when it answers.
    const close = () => events.wantsToClose();
    call('Page.getNavigationHistory').then(close, close);
  });

  on('Page.frameNavigated', ({ frame }: { frame: { id: string; url: string; urlFragment?: string } }) => {
    if (frame.id !== target || frame.url === blank) return;
    isBlank = false;
    isPreloaded = false;
    leaving = false;
    events.navigated(frame.url + (frame.urlFragment ?? ''), false);
  });
  on('Page.navigatedWithinDocument', ({ frameId, url }: { frameId: string; url: string }) => {
    if (frameId === target) events.navigated(url, true);
  });
  on('Page.domContentEventFired', () => {
    // Only pages that were used may ask before they close; this one always has to.
    tell('Runtime.evaluate', { expression: '0', userGesture: true });
    if (isBlank) return;
    if (scripts && !isPreloaded) console.error('[desktop] a page came up without its preload');
    events.domReady();
  });
  let noteFirstLoad = () => {};
  /** To load anew before would bring the blank page back, and leave it there. */
  const firstLoad = new Promise<void>((resolve) => {
    noteFirstLoad = resolve;
  });
  on('Page.loadEventFired', () => {
    if (isBlank) return;
    events.loaded();
    noteFirstLoad();
  });
  const ready = new Promise<void>((resolve) => {
    on('Page.lifecycleEvent', ({ frameId, name }: { frameId: string; name: string }) => {
      if (frameId === target && name === 'load') resolve();
    });
  });
  on('Page.windowOpen', ({ url }: { url: string }) => events.opensWindow(url));
  on('Inspector.targetCrashed', () => {
    preload = undefined;
    noteFirstLoad();
    events.crashed();
  });
  const watchEnd = devtools.on('Target.detachedFromTarget', ({ sessionId }) => {
    if (sessionId !== session) return;
    for (const end of [watchEnd, ...ends]) end();
    if (!closing) events.gone();
  });

  interface Frame {
    url: string;
    lineNumber: number;
  }
  on(
    'Runtime.consoleAPICalled',
    ({ type, args, stackTrace }: { type: string; args: Params[]; stackTrace?: { callFrames: Frame[] } }) => {
      const text = args.map(({ value, description }) => String(value ?? description)).join(' ');
      const at = stackTrace?.callFrames[0];
      events.console(LEVELS[type] ?? 'info', text, at?.url ?? '', at?.lineNumber ?? 0);
    },
  );
  on(
    'Runtime.exceptionThrown',
    ({ exceptionDetails }: { exceptionDetails: Frame & { text: string; exception?: Params } }) => {
      const { text, exception, url, lineNumber } = exceptionDetails;
      events.console('error', String(exception?.description ?? text), url ?? '', lineNumber);
    },
  );

  const patterns = [{ urlPattern: '*', resourceType: 'Document' }];
  tell('Page.enable');
  tell('Runtime.enable');
  tell('Inspector.enable');
  const add = (source: string, worldName?: string) =>
    tell('Page.addScriptToEvaluateOnNewDocument', { source, worldName });
  add(ASK_BEFORE_CLOSING, WORLD);
  if (scripts) {
    const channel = { preload: randomUUID(), page: randomUUID() };
    const env = Object.fromEntries(Object.entries(process.env).filter(([name]) => name.startsWith('ZQ_')));
    const facts = { platform: process.platform, arch: process.arch, env };
    tell('Runtime.addBinding', { name: 'sendToMain', executionContextName: WORLD });
    add(withContext({ blank, channel }, scripts.page));
    add(
      withContext(
        { blank, channel, sync: { url: SYNC_URL, secret }, transparent: scripts.transparent, process: facts },
        `${scripts.preload}\nsendToMain('${PRELOADED}')`,
      ),
      WORLD,
    );
    tell('Fetch.enable', { patterns: [...patterns, { urlPattern: `${SYNC_URL}*` }] });
  } else {
    tell('Fetch.enable', { patterns });
  }
  // On a busy machine the browser takes all this only after the first page has loaded: this tells of that load
  // even then, and never before the scripts above are in force.
  tell('Page.setLifecycleEventsEnabled', { enabled: true });

  /** Goes to another page, or to the same one again. */
  const leave = async (method: string, params?: Params) => {
    const contextId = preload;
    const question = async (change: 'add' | 'remove') => {
      const expression = `${change}EventListener('beforeunload', ask)`;
      if (contextId !== undefined) await call('Runtime.evaluate', { expression, contextId }).catch(() => {});
    };
    navigating += 1;
    try {
      await question('remove');
      return await call<{ errorText?: string }>(method, params);
    } finally {
      navigating -= 1;
      // The page may have stayed: then the question stays as well.
      void question('add');
    }
  };

  return {
    call,
    ready,
    async navigate(address) {
      // Two loads at once get into each other's way.
      await ready;
      // The browser would ask the user for each. A page without the preload is not the program's own.
      if (scripts) {
        devtools
          .call('Browser.grantPermissions', { permissions: PERMISSIONS, origin: address })
          .catch((error: Error) => console.warn('[desktop] the page may have to ask:', error.message));
      }
      const { errorText } = await leave('Page.navigate', { url: address });
      if (errorText) throw new LoadError(errorText.replace('net::', ''), address);
    },
    reload: () => void firstLoad.then(() => leave('Page.reload')).catch(() => {}),
    post(message) {
      if (preload === undefined) return;
      tell('Runtime.callFunctionOn', {
        functionDeclaration: 'function (message) { receiveFromMain(message) }',
        executionContextId: preload,
        arguments: [{ value: message }],
      });
    },
    close() {
      closing = true;
      devtools.call('Target.closeTarget', { targetId: target }).catch(() => {});
    },
  };
};
