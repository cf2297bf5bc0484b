/** Loaded with `node --import`: from then on the import "electron" means this folder. */
import { registerHooks } from 'node:module';

const here = new URL(import.meta.url.endsWith('.ts') ? './electron.ts' : './electron.js', import.meta.url)
  .href;

registerHooks({
  resolve: (specifier, context, next) =>
    specifier === 'electron' ? { url: here, shortCircuit: true } : next(specifier, context),
});
