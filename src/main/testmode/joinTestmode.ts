/** What the keyboard self-test asks of the main process. Loaded only in test mode. */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Expansion } from '#main/expansion.ts';
import type { RequestHandlers, TestRequest } from '#main/handlers.ts';
import { putLayout } from '#main/layout/layoutOverride.ts';
import { layoutUsage } from '#main/layout/layoutUsage.ts';
import { charMapOf, clearFakeLayout, getFakeCharToEvent, setFakeLayout } from '#main/layout/testLayouts.ts';
import { windowsLayoutBackend } from '#main/layout/windowsLayoutBackend.ts';
import { logger } from '#main/log.ts';
import { programVersion } from '#main/ports/programVersion.ts';
import { openTestKeys, type PressTestKey } from '#main/ports/testKeys.ts';
import type { Program } from '#main/program.ts';
import { pause } from '#shared/pause.ts';
import { errorMessage } from '#shared/plainError.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { openMacTestLayouts } from '../ports/mac/testLayoutsMac.ts';
import { openWindowsTestLayouts } from '../ports/windows/testLayoutsWindows.ts';
import { openWindowsKeyboard } from '../ports/windows/windowsKeyboard.ts';
import { adviseOnLayout } from './layoutAdvice.ts';
import { linuxLayouts, macLayouts, restoring, windowsLayouts } from './osLayouts.ts';
import { readSweepConfig } from './sweepConfig.ts';
import { takeScreenshot, writeReport } from './sweepOutput.ts';
import { typeNatively } from './typing.ts';
import { listWindowsLayouts, readSubstitutes } from './windowsRegistry.ts';

const log = logger('test-mode');

/** Owner of the demo when nobody is signed in. */
const TEST_USER = -999;
const FOCUS_MS = 80;
const KEY_MS = 40;
const QUIT_AFTER_MS = 500;
const H_KEY = 35;

const WINDOWS_ONLY = { ok: false, error: 'win32 only' };

export const joinTestmode = (program: Program, { layout, matcher }: Expansion) => {
  const { platform, env } = process;
  const isWindows = platform === 'win32';
  const windows = isWindows ? openWindowsTestLayouts() : null;
  const mac = platform === 'darwin' ? openMacTestLayouts() : null;
  let press: PressTestKey | null | undefined;
  const keys = () => {
    press ??= openTestKeys(platform);
    return press;
  };

  const mainWindow = () => program.windows.live('MainWindow');
  const focus = (): boolean => {
    const window = mainWindow();
    if (!window) return false;
    try {
      if (window.isMinimized()) window.restore();
      window.setAlwaysOnTop(true);
      window.show();
      window.moveTop();
      window.focus();
      window.setAlwaysOnTop(false);
      return true;
    } catch {
      return false;
    }
  };
  const foregroundTitle = () => windows?.foregroundTitle() ?? null;
  const isOurs = () => program.ourWindowHasRealFocus();
  const notOurs = () => (isOurs() ? null : `foreground is not ours: ${foregroundTitle()}`);

  const osLayouts = () => {
    if (isWindows) return windowsLayouts(windows, { focus, refresh: () => layout.refreshNow() });
    return platform === 'darwin' ? macLayouts(mac) : linuxLayouts();
  };
  const os = restoring(osLayouts());
  let hasSeeded = false;

  const realChars = () => {
    const map = layout.currentMap();
    return map && charMapOf(map);
  };

  /** Whoever ends a run in its middle has their own layout and library back. */
  const breakOff = () => {
    if (hasSeeded) {
      hasSeeded = false;
      matcher.demo.disarm();
      program.cache.deleteById(DEMO_ID);
    }
    return os.stop();
  };

  log.info('the keyboard self-test may drive this program');

  const requests = {
    testEngineStatus: () => ({ enabled: matcher.isEnabled() }),
    testSetFakeLayout: (lang) => setFakeLayout(String(lang)),
    testClearFakeLayout() {
      clearFakeLayout();
      return true;
    },
    testLoadWinLayout(klid) {
      const handle = windows?.load(String(klid));
      const keyboard = handle ? openWindowsKeyboard() : null;
      if (!handle || !keyboard) return false;
      putLayout(windowsLayoutBackend({ ...keyboard, foregroundLayout: () => handle }, layoutUsage));
      layout.refreshNow();
      return layout.currentMap() !== null;
    },
    testClearForcedLayout() {
      putLayout(null);
      return true;
    },
    testRealCharMap() {
      layout.refreshNow();
      const chars = realChars();
      return chars && Object.fromEntries(chars);
    },
    testLayoutAdvice: (question) =>
      adviseOnLayout(layout, question ?? {}, {
        klid: windows?.currentKlid() ?? null,
        foreground: foregroundTitle(),
      }),

    testOsListSources: () => mac?.list() ?? null,
    testOsCurrentLayout: os.current,
    testOsActivateLayout: (target) => os.activate(target ?? {}),
    testOsResetLayout: (target) => os.reset(target ?? {}),
    testWinListLayouts: () => (isWindows ? listWindowsLayouts() : []),
    testWinSubstitutes: () => (isWindows ? readSubstitutes() : {}),

    testFocusWindow: focus,
    testForeground() {
      const window = mainWindow();
      return { ours: window ? window.isFocused() && isOurs() : false, title: foregroundTitle() };
    },
    async testClickOurWindowAt({ x, y }) {
      if (!windows) return WINDOWS_ONLY;
      try {
        const point = { x: Math.round(x), y: Math.round(y) };
        const { scaleFactor } = program.windows.displays.at(point);
        const phys = { x: Math.round(point.x * scaleFactor), y: Math.round(point.y * scaleFactor) };
        const error = await windows.click(phys.x, phys.y);
        return error ? { ok: false, error } : { ok: true, phys };
      } catch (error) {
        return { ok: false, error: errorMessage(error) };
      }
    },

    testNativeType: ({ text, targetTitle, requireOurForeground }) => {
      layout.refreshNow();
      return typeNatively(text, {
        chars: realChars(),
        press: keys(),
        focus: () => targetTitle || focus(),
        obstacle() {
          if (!isWindows) return null;
          if (targetTitle && !foregroundTitle()?.includes(targetTitle)) {
            return `foreground is not the target "${targetTitle}": ${foregroundTitle()}`;
          }
          return requireOurForeground ? notOurs() : null;
        },
      });
    },
    async testNativeScancode(key) {
      if (!key?.sc) return { ok: false, error: 'no scancode' };
      if (platform === 'darwin') {
        return { ok: false, error: 'scancode injection not wired on this platform' };
      }
      focus();
      await pause(FOCUS_MS);
      const pressKey = keys();
      if (!pressKey) {
        return { ok: false, error: 'XTest unavailable (libXtst missing / Wayland without XWayland)' };
      }
      try {
        return { ok: await pressKey(key) };
      } catch (error) {
        return { ok: false, error: errorMessage(error) };
      }
    },
    async testTypeIntoOurForeground({ keys: list }) {
      if (!isWindows) return { ...WINDOWS_ONLY, injected: 0 };
      let injected = 0;
      for (const key of list) {
        const error = notOurs();
        if (error) return { ok: false, injected, error };
        if (!(await keys()?.(key))) {
          return { ok: false, injected, error: `SendInput failed at key ${injected}` };
        }
        injected += 1;
        await pause(KEY_MS);
      }
      return { ok: true, injected };
    },
    testFeedKeys({ text, real, resetFirst, delimiter }) {
      const chars = real ? realChars() : getFakeCharToEvent();
      if (!chars) return { fed: 0, error: real ? 'no real layout map' : 'no fake layout active' };
      const none = { shiftKey: false, ctrlKey: false, altKey: false, metaKey: false };
      // After a chord whatever was typed before is forgotten.
      if (resetFirst) matcher.__testFeedKeydown({ keycode: H_KEY, ...none, ctrlKey: true });
      let fed = 0;
      for (const char of text) {
        const key = chars.get(char);
        if (!key) continue;
        matcher.__testFeedKeydown({
          ...none,
          keycode: key.keycode,
          shiftKey: key.shift,
          altKey: key.altgr,
        });
        fed += 1;
      }
      const space = chars.get(' ');
      if (delimiter === ' ' && space) matcher.__testFeedKeydown({ ...none, keycode: space.keycode });
      return { fed };
    },
    testSeedDemo({ key = '', prefix, value }) {
      // In a folder of its own: opened there, the library of the last user would give way to it.
      if (program.cache.getCurrentUserId() === null) {
        const folder = join(program.userDataFolder, 'self-test');
        mkdirSync(folder, { recursive: true });
        program.cache.init(folder, TEST_USER);
      }
      hasSeeded = true;
      const owner = program.cache.getCurrentUserId();
      const own = { userId: owner, teamId: null, companyId: null, prefix: ';', type: 'text' };
      // Nobody's library is empty: among other snippets the demo is found otherwise than alone.
      const others =
        owner === TEST_USER ? [{ ...own, id: 2, key: 'sig', name: 'Signature', value: 'Regards' }] : [];
      const row = { id: DEMO_ID, key, name: 'Tutorial demo', value, type: 'text', prefix: prefix || null };
      program.cache.applySync({
        updated: [...others, { ...own, ...row }],
        deletedIds: [],
        fullSnapshot: false,
        // The user's next sync must fetch all that it would have fetched without this.
        serverTime: program.cache.getLastSyncTime() ?? '',
      });
      return matcher.demo.arm({ key, prefix: prefix || null, value, bareTwin: true });
    },

    async testSweepConfig() {
      log.info('[sweep] the harness page asked for its config');
      // A page that was loaded anew has left its run behind.
      await breakOff();
      return readSweepConfig(env, programVersion());
    },
    testWriteReport: ({ name, json }) => writeReport(env, name, json),
    testScreenshot: (payload) => takeScreenshot(env, payload?.name, mainWindow()),
    testSweepLog(payload) {
      log.info(`[sweep] ${payload?.message ?? ''}`);
      return true;
    },
    testSweepDone() {
      setTimeout(program.quit, QUIT_AFTER_MS);
      return true;
    },
  } satisfies Omit<Pick<RequestHandlers, TestRequest>, 'testSuggestState' | 'testSuggestReset'>;

  return { requests, stop: () => void breakOff() };
};
