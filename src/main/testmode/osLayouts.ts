/** Changes the keyboard layout of the whole system, and gives it back. */

import { pause } from '#shared/pause.ts';
import type { MacTestLayouts } from '../ports/mac/testLayoutsMac.ts';
import type { WindowsTestLayouts } from '../ports/windows/testLayoutsWindows.ts';
import { type CommandResult, runHarnessCommand } from './runCommand.ts';

export interface LayoutTarget {
  klid?: string;
  xkb?: string;
  xkbVariant?: string;
  tis?: string;
}
type Answer = { ok: boolean; error?: string };

export interface OsLayouts {
  current(): Promise<{ platform: string } & LayoutTarget>;
  activate(target: LayoutTarget): Promise<{ platform: string } & Answer>;
  /** Goes back to this layout, and takes away what the self-test has added. */
  reset(target: LayoutTarget): Promise<{ ok: boolean }>;
}

type Run = (program: string, args: string[]) => Promise<CommandResult>;

const wordAfter = (output: string, name: string) => new RegExp(`^${name}:\\s*(\\S+)`, 'm').exec(output)?.[1];

export const linuxLayouts = (run: Run = runHarnessCommand): OsLayouts => {
  const set = (layout: string, variant?: string) =>
    run('setxkbmap', ['-layout', layout, ...(variant ? ['-variant', variant] : [])]);
  return {
    async current() {
      const { stdout } = await run('setxkbmap', ['-query']);
      return {
        platform: 'linux',
        xkb: wordAfter(stdout, 'layout'),
        xkbVariant: wordAfter(stdout, 'variant'),
      };
    },
    async activate({ xkb, xkbVariant }) {
      if (!xkb) return { platform: 'linux', ok: false, error: 'no xkb code for this layout' };
      const { code, stderr } = await set(xkb, xkbVariant);
      if (code === 0) return { platform: 'linux', ok: true };
      return { platform: 'linux', ok: false, error: stderr.trim() || `setxkbmap exit ${code}` };
    },
    async reset({ xkb, xkbVariant }) {
      return { ok: (await set(xkb || 'us', xkbVariant)).code === 0 };
    },
  };
};

/** Whoever ends the program in the middle of a self-test gets their own layout back. */
export const restoring = (layouts: OsLayouts) => {
  let own: LayoutTarget | null = null;
  return {
    current: layouts.current,
    async activate(target: LayoutTarget) {
      own ??= await layouts.current();
      return layouts.activate(target);
    },
    reset(target: LayoutTarget) {
      own = null;
      return layouts.reset(target);
    },
    async stop() {
      const before = own;
      own = null;
      if (before) await layouts.reset(before);
    },
  };
};

const ATTEMPTS = 2;
const POLLS = 25;
const POLL_MS = 40;
const FOCUS_MS = 150;

const sameLanguage = (one: string | null, other: string) =>
  one?.slice(-4).toLowerCase() === other.slice(-4).toLowerCase();

export const windowsLayouts = (
  layouts: WindowsTestLayouts | null,
  { focus, refresh }: { focus(): void; refresh(): void },
): OsLayouts => {
  const hasApplied = async (klid: string) => {
    for (let poll = 0; poll < POLLS; poll += 1) {
      await pause(POLL_MS);
      if (sameLanguage(layouts?.currentKlid() ?? null, klid)) return true;
    }
    return false;
  };
  return {
    current: async () => ({ platform: 'win', klid: layouts?.currentKlid() ?? undefined }),
    async activate({ klid }) {
      if (!klid) return { platform: 'win', ok: false, error: 'no klid' };
      let ok = false;
      for (let attempt = 0; attempt < ATTEMPTS && !ok; attempt += 1) {
        focus();
        await pause(FOCUS_MS);
        if (!layouts?.activate(klid)) {
          return { platform: 'win', ok: false, error: 'layout not installed / switch unavailable' };
        }
        ok = await hasApplied(klid);
      }
      refresh();
      return ok
        ? { platform: 'win', ok }
        : { platform: 'win', ok, error: 'switch did not apply — keep the app window focused' };
    },
    async reset({ klid }) {
      const ok = Boolean(klid && layouts?.activate(klid));
      layouts?.unload();
      return { ok };
    },
  };
};

export const macLayouts = (sources: MacTestLayouts | null): OsLayouts => ({
  current: async () => ({ platform: 'mac', tis: sources?.currentId() ?? undefined }),
  async activate({ tis }) {
    if (!tis) return { platform: 'mac', ok: false, error: 'no TIS input-source id for this layout' };
    return sources?.select(tis)
      ? { platform: 'mac', ok: true }
      : { platform: 'mac', ok: false, error: `input source not installed / not selectable: ${tis}` };
  },
  async reset({ tis }) {
    const ok = Boolean(tis && sources?.select(tis));
    sources?.disableAdded(tis);
    return { ok };
  },
});
