/** Learns once from the main process what the dashboard's requests tell the server of the system. */
import { ask } from '../bridge.ts';
import type { SystemFacts } from './requestHeaders.ts';

/** A new account is made for the keyboard that it will be used with, so its request may wait this long. */
const ACCOUNT_WAIT_MS = 1500;
const CREATES_ACCOUNT = /\/(users|auth\/google\/callback)\/?$/;

const within = async <T>(answer: Promise<T>, ms: number): Promise<T | null> => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), ms);
  });
  try {
    return await Promise.race([answer, limit]);
  } finally {
    clearTimeout(timer);
  }
};

export const createSystemFacts = () => {
  const facts: SystemFacts = { release: null, displayServer: null, keyboardLayout: null };

  const askLayout = async (): Promise<void> => {
    const layout = await ask('readKeyboardLayoutLabel', undefined, null);
    if (layout && typeof layout === 'string') facts.keyboardLayout = layout;
  };
  const firstLayout = askLayout();
  void ask('readOsRelease', undefined, null).then((release) => {
    facts.release = release || null;
  });
  void ask('detectDisplayServer', undefined, null).then((displayServer) => {
    facts.displayServer = displayServer || null;
  });

  return {
    facts,
    async waitForLayout({ method, url }: { method?: string; url?: string }): Promise<void> {
      if (method?.toLowerCase() !== 'post' || !CREATES_ACCOUNT.test(url ?? '')) return;
      const start = performance.now();
      await within(firstLayout, ACCOUNT_WAIT_MS);
      const left = ACCOUNT_WAIT_MS - (performance.now() - start);
      if (!facts.keyboardLayout && left > 0) await within(askLayout(), left);
    },
  };
};
