/** Loaded with `node --import`: from then on the import "electron" means this folder. */
import { enableCompileCache, registerHooks } from 'node:module';
import { fileURLToPath } from 'node:url';

const here = new URL(import.meta.url.endsWith('.ts') ? './electron.ts' : './electron.js', import.meta.url)
  .href;

// Beside the program: in the system's own folder anybody could leave code for it.
enableCompileCache(fileURLToPath(new URL('../.compiled', import.meta.url)));
registerHooks({
  resolve: (specifier, context, next) =>
    specifier === 'electron' ? { url: here, shortCircuit: true } : next(specifier, context),
});
