import type { InputMethod } from '#main/ports/inputMethod.ts';
import { openX11Keyboard } from '#main/ports/x11/x11Keyboard.ts';
import { openMacKeyboard } from '../ports/mac/macKeyboard.ts';
import { openWindowsKeyboard } from '../ports/windows/windowsKeyboard.ts';
import { createKeyboardLayout, type KeyboardLayout } from './createKeyboardLayout.ts';
import type { LayoutBackend } from './layoutBackend.ts';
import { overridable } from './layoutOverride.ts';
import { layoutUsage } from './layoutUsage.ts';
import { macLayoutBackend } from './macLayoutBackend.ts';
import { windowsLayoutBackend } from './windowsLayoutBackend.ts';
import { x11LayoutBackend } from './x11LayoutBackend.ts';

const open = <K>(keyboard: K | null, backendOf: (keyboard: K) => LayoutBackend) =>
  keyboard && backendOf(keyboard);

/** The keyboard of this computer. */
export const systemKeyboardLayout = (inputMethod?: InputMethod): KeyboardLayout => {
  const { platform, env } = process;
  const x11 = platform === 'linux' ? openX11Keyboard() : null;
  const backends: Partial<Record<NodeJS.Platform, () => LayoutBackend | null>> = {
    linux: () => open(x11, x11LayoutBackend),
    win32: () => open(openWindowsKeyboard(), (keyboard) => windowsLayoutBackend(keyboard, layoutUsage)),
    darwin: () => open(openMacKeyboard(), macLayoutBackend),
  };
  const backend = backends[platform]?.() ?? null;
  const isTest = env.ZQ_TEST_MODE === '1';
  return createKeyboardLayout({
    platform,
    env,
    backend: backend && isTest ? overridable(backend) : backend,
    x11,
    ...(inputMethod && { inputMethod }),
  });
};
