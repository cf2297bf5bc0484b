/** Loaded with `node --import`: from then on the import "electron" means this folder. */
import { constants, enableCompileCache, registerHooks } from 'node:module';
import { fileURLToPath } from 'node:url';

const here = new URL(import.meta.url.endsWith('.ts') ? './electron.ts' : './electron.js', import.meta.url)
  .href;

// Beside the program, since the system's own folder is empty after each start of the computer.
const { status } = enableCompileCache(fileURLToPath(new URL('../.compiled', import.meta.url)));
if (status === constants.compileCacheStatus.FAILED) enableCompileCache();
registerHooks({
  resolve: (specifier, context, next) =>
    specifier === 'electron' ? { url: here, shortCircuit: true } : next(specifier, context),
});
