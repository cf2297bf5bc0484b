import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { prepareProfile } from './preferences.ts';

afterEach(() => vi.unstubAllEnvs());

test.each([
  [{ LANG: 'de_AT.UTF-8' }, 'de-AT,de,en'],
  [{ LANG: 'en_GB.UTF-8', LC_ALL: 'fr_FR.UTF-8@euro' }, 'fr-FR,fr,en'],
  [{ LANG: 'de_DE.UTF-8', LANGUAGE: 'it:de' }, 'it,de,en'],
  [{ LANG: 'C.UTF-8', LANGUAGE: 'it' }, 'en-US,en'],
  [{}, 'en-US,en'],
])('pages hear which languages %o asks for', (env, languages) => {
  for (const name of ['LANG', 'LANGUAGE', 'LC_ALL', 'LC_MESSAGES']) vi.stubEnv(name, '');
  for (const [name, value] of Object.entries(env)) vi.stubEnv(name, value);
  const profile = mkdtempSync(join(tmpdir(), 'profile-'));
  prepareProfile(profile);
  const held = JSON.parse(readFileSync(join(profile, 'Default', 'Preferences'), 'utf8'));
  expect(held.intl.selected_languages).toBe(languages);
});
