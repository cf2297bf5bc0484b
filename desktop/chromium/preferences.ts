import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** What a profile starts with: a file that a page saves is asked for its place, as in any program. */
const OURS = {
  download: { prompt_for_download: true },
  // The browser's own notice of it would hang at the window's edge, an empty white box.
  download_bubble: { partial_view_enabled: false },
};

type Preferences = Record<string, Record<string, unknown> | undefined>;

const read = (path: string): Preferences => {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as Preferences;
  } catch {
    return {};
  }
};

/** Only while no browser runs on the profile: it writes the file itself. */
export const prepareProfile = (profile: string): void => {
  const path = join(profile, 'Default', 'Preferences');
  const held = read(path);
  const isThere = Object.entries(OURS).every(([group, values]) =>
    Object.entries(values).every(([name, value]) => held[group]?.[name] === value),
  );
  if (isThere) return;
  for (const [group, values] of Object.entries(OURS)) held[group] = { ...held[group], ...values };
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, JSON.stringify(held));
};
