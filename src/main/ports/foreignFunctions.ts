import { createRequire } from 'node:module';
import type * as Koffi from 'koffi';

let loaded: { koffi: typeof Koffi } | { error: unknown } | undefined;

/**
 * The foreign-function interface, loaded on first use: where its binary does not fit the machine, the
 * features that need it are unavailable and the program still starts. Throws then, each time alike.
 */
export const foreignFunctions = (): typeof Koffi => {
  if (!loaded) {
    try {
      loaded = { koffi: createRequire(import.meta.url)('koffi') as typeof Koffi };
    } catch (error) {
      loaded = { error };
    }
  }
  if ('error' in loaded) throw loaded.error;
  return loaded.koffi;
};
