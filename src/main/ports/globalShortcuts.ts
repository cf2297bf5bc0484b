import { globalShortcut } from 'electron';

/** Key chords that the desktop hands to the program, whichever application is in front. */
export interface GlobalShortcuts {
  /** False when another program or the system has the chord. */
  register(accelerator: string, press: () => void): boolean;
  unregister(accelerator: string): void;
  isRegistered(accelerator: string): boolean;
}

export const systemGlobalShortcuts: GlobalShortcuts = {
  register: (accelerator, press) => {
    try {
      return globalShortcut.register(accelerator, press);
    } catch {
      // What the user wrote is no chord.
      return false;
    }
  },
  unregister: (accelerator) => globalShortcut.unregister(accelerator),
  isRegistered: (accelerator) => globalShortcut.isRegistered(accelerator),
};
