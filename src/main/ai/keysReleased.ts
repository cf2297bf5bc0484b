import type { X11KeyState } from '#main/layout/x11KeyState.ts';
import type { Output } from '#main/output/output.ts';
import { waitUntil } from '#shared/waitUntil.ts';

/** The next key may follow at once. */
const POLL_MS = 3;
const HELD_MS = 2000;
/** The helper is a program of its own: its releases must not come in between the keys that follow. */
const LET_GO_WITHIN_MS = 500;

interface HeldKeysNeeds {
  platform: NodeJS.Platform;
  output: Pick<Output, 'waitPasteModifiersClear' | 'waylandInject'>;
  layout: Pick<X11KeyState, 'x11PasteChordBlocked'>;
  /** Has the helper program let go of the keys that the user holds. */
  letGoOfKeys(): void;
}

/** With a key of the user's still down, the program's own chord would mean something else. */
export const createKeysReleased = ({ platform, output, layout, letGoOfKeys }: HeldKeysNeeds) => {
  const areKeysUp = async () =>
    platform === 'linux'
      ? layout.x11PasteChordBlocked() === null
      : !(await output.waitPasteModifiersClear()).sentAnyway;

  return async (): Promise<void> => {
    // The helper of a Wayland session waits by itself.
    if (output.waylandInject.isActive()) return;
    if (await waitUntil(areKeysUp, POLL_MS, HELD_MS)) return;
    letGoOfKeys();
    await waitUntil(areKeysUp, POLL_MS, LET_GO_WITHIN_MS);
  };
};
