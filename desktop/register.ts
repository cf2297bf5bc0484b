/** Loaded with `node --import`: from then on the import "electron" means this folder. */
import { enableCompileCache, registerHooks } from 'node:module';

const here = new URL(import.meta.url.endsWith('.ts') ? './electron.ts' : './electron.js', import.meta.url)
  .href;

enableCompileCache();
registerHooks({
  resolve: (specifier, context, next) =>
    specifier === 'electron' ? { url: here, shortCircuit: true } : next(specifier, context),
});
