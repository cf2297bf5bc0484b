// Fetches Electron's binary, where the network lets it through.
import { spawn, spawnSync } from 'node:child_process';
import { mkdirSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { hasElectron, ownNode as node, root } from './places.mjs';

const DAY_MS = 24 * 60 * 60 * 1000;
const refusal = join(root, 'dist', '.no-electron');

const refusedAt = () => statSync(refusal, { throwIfNoEntry: false })?.mtimeMs ?? 0;

const isReachable = async () => {
  try {
    await fetch('https://github.com', { method: 'HEAD', signal: AbortSignal.timeout(2000) });
    return true;
  } catch {
    return false;
  }
};

const noteRefusal = () => {
  mkdirSync(dirname(refusal), { recursive: true });
  writeFileSync(refusal, '');
};

/** Electron's package brings its binary only on demand, and not every network lets it through. */
export const ensureElectron = async () => {
  if (hasElectron()) return true;
  const installer = join(root, 'node_modules', 'electron', 'install.js');
  if (refusedAt() > 0) {
    // Nobody waits for a second try: what it brings serves the next start.
    if (Date.now() - refusedAt() > DAY_MS) {
      noteRefusal();
      spawn(node, [installer], { stdio: 'ignore', detached: true }).unref();
    }
    return false;
  }
  if (await isReachable()) {
    console.log('Fetching Electron …');
    spawnSync(node, [installer], { stdio: 'ignore', timeout: 120_000 });
    if (hasElectron()) return true;
  }
  noteRefusal();
  return false;
};
