/**
 * A copy of the setup script that root can read: the program may lie in a place, such as a mounted image, that
 * only its user sees.
 */
import { createHash } from 'node:crypto';
import { chmodSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const FOLDER = 'tandrivel-input-setup-';

export interface StagedSetupScript {
  path: string;
  /** Of its content, SHA-256. */
  sha: string;
}

const shaOf = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');

const isUntouched = ({ path, sha }: StagedSetupScript) => {
  try {
    return shaOf(readFileSync(path)) === sha;
  } catch {
    return false;
  }
};

const removeLeftovers = (folder: string) => {
  for (const name of readdirSync(folder)) {
    if (!name.startsWith(FOLDER)) continue;
    try {
      rmSync(join(folder, name), { recursive: true, force: true });
    } catch {
      // Somebody else's.
    }
  }
};

export const stageInputSetupScript = (
  shipped: string,
  temporaryFolder: string,
  previous: StagedSetupScript | null,
): StagedSetupScript => {
  const bytes = readFileSync(shipped);
  const sha = shaOf(bytes);
  if (previous?.sha === sha && isUntouched(previous)) return previous;
  if (!previous) removeLeftovers(temporaryFolder);
  const folder = mkdtempSync(join(temporaryFolder, FOLDER));
  const path = join(folder, 'setup.sh');
  writeFileSync(path, bytes);
  chmodSync(path, 0o644);
  return { path, sha };
};
