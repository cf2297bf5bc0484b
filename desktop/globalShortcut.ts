import type { GlobalShortcut } from 'electron';
import { readAccelerator } from '#shared/accelerator.ts';
import { type KeyGrabs, keyGrabs } from './x11/keyGrabs.ts';
import type { XDisplay } from './x11/xDisplay.ts';

let grabs: KeyGrabs | undefined;
const releases = new Map<string, () => void>();
let pressedAt = Number.NEGATIVE_INFINITY;

/** The key of a shortcut never reaches a window, which then takes Alt for pressed alone. */
export const wasShortcutJustPressed = (): boolean => Date.now() - pressedAt < 1000;

/** Before the program is ready, so that it hears at once whether a shortcut was free. */
export const readKeyboard = async (display: XDisplay): Promise<void> => {
  grabs = await keyGrabs(display);
};

export const globalShortcut = {
  register(accelerator: string, callback: () => void): boolean {
    const chord = readAccelerator(accelerator);
    if (!chord) throw new TypeError(`Invalid accelerator: ${accelerator}`);
    if (releases.has(accelerator)) return false;
    const release = grabs?.add(chord, () => {
      pressedAt = Date.now();
      callback();
    });
    if (release) releases.set(accelerator, release);
    return release !== undefined;
  },
  isRegistered: (accelerator: string) => releases.has(accelerator),
  unregister(accelerator: string): void {
    releases.get(accelerator)?.();
    releases.delete(accelerator);
  },
  unregisterAll(): void {
    for (const accelerator of [...releases.keys()]) globalShortcut.unregister(accelerator);
  },
} satisfies Partial<GlobalShortcut>;
