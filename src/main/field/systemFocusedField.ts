/** The text field that has the keyboard, on whatever system the program runs. */
import { dirname } from 'node:path';
import { isWaylandSession } from '#main/displayServer.ts';
import type { MatcherDeps } from '#main/matcher/matcherDeps.ts';
import type { ForegroundWindow, ScreenRect } from '#main/ports/foregroundWindow.ts';
import {
  getX11ActiveWindowId,
  getX11FocusedWindowPid,
  getX11FocusedWindowRect,
  getX11FocusedWindowTitle,
  getX11WindowPids,
  getX11WindowTitles,
} from '#main/ports/x11/x11Windows.ts';
import { linuxAccessibleTree } from '../ports/linux/accessibleTree.ts';
import { switchOnToolkitAccessibility } from '../ports/linux/desktopSetting.ts';
import { macAccessibility } from '../ports/mac/macAccessibility.ts';
import { loadUiaAddon, uiaAddonFiles } from '../ports/windows/uiaAddon.ts';
import { createContextEngine } from './contextEngine.ts';
import { createLinuxFieldReader } from './contextEngineLinux.ts';
import { createMacFieldReader } from './contextEngineMac.ts';

export interface FocusedField {
  /** Null where there is no telling. */
  isPassword(): boolean | null | Promise<boolean | null>;
  /** Only Linux tells. */
  isOneLine(): boolean | Promise<boolean>;
  /** In the system's pixels. "refused": the application tells, but not the truth. */
  readCaret(): ScreenRect | null | 'refused' | Promise<ScreenRect | null | 'refused'>;
  /** The user clicked or pressed Tab. */
  noteFocusMoved(): void;
  /** Asks the desktop's applications to tell about their fields. */
  switchOn(): void;
  textBeforeCaret?: MatcherDeps['textBeforeCaret'];
}

const onLinux = (): FocusedField => {
  const reader = createLinuxFieldReader({
    tree: linuxAccessibleTree(),
    isEnabled: process.env.ZQ_LINUX_ATSPI !== '0',
    focusedWindow: getX11ActiveWindowId,
    focusedPid: getX11FocusedWindowPid,
    focusedTitle: getX11FocusedWindowTitle,
    windowPids: getX11WindowPids,
    windowTitles: getX11WindowTitles,
    focusedWindowRect: getX11FocusedWindowRect,
    switchOnToolkitAccessibility,
  });
  return {
    isPassword: reader.linuxFieldIsPassword,
    isOneLine: reader.linuxFieldIsOneLine,
    async readCaret() {
      const caret = await reader.readLinuxCaretRect();
      if (!caret) return reader.lastLinuxCaretNullByPolicy() ? 'refused' : null;
      // There it counts from the window's corner, and nobody tells where that is.
      return isWaylandSession() && !getX11FocusedWindowRect() ? null : caret;
    },
    noteFocusMoved: reader.noteFocusMoved,
    switchOn: () => void reader.ensureLinuxA11yEnabled(),
    textBeforeCaret: reader,
  };
};

/** What the shell adds to Node's process. */
type ShellProcess = { resourcesPath?: string; defaultApp?: boolean };

export const systemFocusedField = (
  windows: Pick<ForegroundWindow, 'getForegroundWindowPidMac'>,
): FocusedField => {
  if (process.platform === 'linux') return onLinux();
  const script = import.meta.dirname;
  const application = dirname(dirname(script));
  const { resourcesPath: resources = application, defaultApp = false } = process as ShellProcess;
  const mac = createMacFieldReader({
    accessibility: macAccessibility,
    foregroundPid: windows.getForegroundWindowPidMac,
    ownPid: process.pid,
  });
  const engine = createContextEngine({
    platform: process.platform,
    loadAddon: () =>
      loadUiaAddon(
        uiaAddonFiles({ script, application, resources, working: process.cwd(), isPackaged: !defaultApp }),
      ),
    mac,
  });
  return {
    isPassword: () =>
      engine.isUiaAvailable() || mac.isMacAxAvailable() ? engine.focusedFieldIsPassword() : null,
    isOneLine: () => false,
    readCaret: engine.getCaretRectPhysical,
    noteFocusMoved() {},
    switchOn() {},
  };
};
