import { openX11Keyboard } from '#main/ports/x11Keyboard.ts';
import { createKeyboardLayout, type KeyboardLayout } from './createKeyboardLayout.ts';
import { x11LayoutBackend } from './x11LayoutBackend.ts';

/** The keyboard of this computer. */
export const systemKeyboardLayout = (): KeyboardLayout => {
  const { platform, env } = process;
  const x11 = openX11Keyboard();
  const backend = x11 && x11LayoutBackend(x11);
  return createKeyboardLayout({ platform, env, backend, x11 });
};
