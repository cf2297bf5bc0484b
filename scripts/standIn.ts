// What a package holds in place of Electron's binary, where that can't be fetched: Node, which runs desktop/.
import { chmodSync, copyFileSync, mkdirSync, realpathSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** As Electron's does, the file runs any script when it is told so. */
const STARTER = `#!/bin/sh
TANDRIVEL_STARTER=$(readlink -f "$0")
folder=$(dirname "$TANDRIVEL_STARTER")
[ -z "$ELECTRON_RUN_AS_NODE" ] || exec "$folder/node" "$@"
export TANDRIVEL_STARTER
exec "$folder/node" "$folder/resources/app.asar/dist/desktop/installed.js" "$@"
`;

export const makeStandIn = (folder: string, node: string): string => {
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(join(folder, 'resources'), { recursive: true });
  copyFileSync(realpathSync(node), join(folder, 'node'));
  chmodSync(join(folder, 'node'), 0o755);
  writeFileSync(join(folder, 'electron'), STARTER, { mode: 0o755 });
  return folder;
};

/** Node reads no archives: a folder with the archive's name takes its place, and every path stays the same. */
export const nameAsArchive = (folder: string): void =>
  renameSync(join(folder, 'resources', 'app'), join(folder, 'resources', 'app.asar'));
