import type { GlobalShortcuts } from './globalShortcuts.ts';

/** Shortcuts that a test presses; what stands in `taken` belongs to another program. */
export const fakeGlobalShortcuts = (taken: string[] = []) => {
  const bound = new Map<string, () => void>();
  return {
    register(accelerator: string, press: () => void) {
      if (taken.includes(accelerator) || bound.has(accelerator)) return false;
      bound.set(accelerator, press);
      return true;
    },
    unregister: (accelerator: string) => void bound.delete(accelerator),
    isRegistered: (accelerator: string) => bound.has(accelerator),
    taken,
    bound: () => [...bound.keys()],
    press: (accelerator: string) => bound.get(accelerator)?.(),
  } satisfies GlobalShortcuts & Record<string, unknown>;
};
