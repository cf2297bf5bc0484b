import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import german from '#shared/locales/de.json';
import english from '#shared/locales/en.json';
import { translationTables } from '#shared/translationTables.ts';
import { translateServerWords } from './serverWords.ts';

translationTables.set('de', german);

test('what the service says is read in the language of the window', () => {
  expect(translateServerWords('de', 'The password is wrong.')).toBe('Das Passwort ist falsch.');
  expect(translateServerWords('de', 'You can have at most 100 folders.')).toBe(
    'Du kannst höchstens 100 Ordner haben.',
  );
  expect(translateServerWords('de', 'You can have at most some folders.')).toBe(
    'You can have at most some folders.',
  );
  expect(
    translateServerWords('de', 'AI is not set up on this server: add "ai" to /srv/outside.json.'),
  ).toContain('„ai“ in /srv/outside.json.');
  expect(translateServerWords('en', 'Anything else.')).toBe('Anything else.');
});

test('the service still says each of these sentences', () => {
  const service = join(import.meta.dirname, '../../../../service');
  const code = globSync('**/*.ts', { cwd: service })
    .map((file) => readFileSync(join(service, file), 'utf8'))
    .join('\n')
    .replace(/The \$\{name\}/g, 'The AI service')
    .replace(/\$\{label\}( is not set up on.*add ")\$\{name\}(.*)/, 'AI$1ai$2 Dictation$1speech$2')
    .replace(/\$\{[^}]+\}/g, '…');
  const isSaid = (words: string) => code.includes(words.replace(/\{\{\w+\}\}/, '…'));
  expect(Object.values(english.serverSays).filter((words) => !isSaid(words))).toEqual([]);
});
