/** Starts the program from its package, with what Electron tells an installed one about itself. */
import { dirname, join } from 'node:path';
import './register.ts';

/** Holds the program and, above it, the file that starts everything: it passes on its own words. */
const archive = join(import.meta.dirname, '..', '..');
const resourcesPath = dirname(archive);

Object.assign(process, { resourcesPath });
process.execPath = process.env.TANDRIVEL_STARTER!;
delete process.env.TANDRIVEL_STARTER;
process.argv = [process.execPath, ...process.argv.slice(2)];
// Whoever looks for the program finds it by its own file.
process.title = process.argv.join(' ');
await import(join(archive, 'dist', 'main', 'main.js'));
