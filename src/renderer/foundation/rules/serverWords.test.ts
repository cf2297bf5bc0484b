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
  expect(translateServerWords('de', 'The title must have 3 to 200 characters.')).toBe(
    'Titel: 3 bis 200 Zeichen.',
  );
  expect(translateServerWords('de', 'A snippet holds at most 100,000 characters.')).toContain('100.000');
  expect(translateServerWords('en', 'Anything else.')).toBe('Anything else.');
});

const FEATURES = [
  ['AI', 'ai'],
  ['Dictation', 'speech'],
  ['Mail', 'mail'],
  ['Signing in with Google', 'google'],
];
const service = join(import.meta.dirname, '../../../../service');
const code = globSync('**/*.ts', { cwd: service, exclude: ['**/*.test.ts', 'testing/**'] })
  .map((file) => readFileSync(join(service, file), 'utf8'))
  .join('\n')
  .replace(/The \$\{name\}/g, 'The AI service')
  .replace(/`\$\{label\}( is not set up on.*add ")\$\{name\}(.*)`/, (_, middle: string, end: string) =>
    FEATURES.map(([label, name]) => `\`${label}${middle}${name}${end}\``).join(' trouble: '),
  )
  .replace(/`\$\{LABELS\[name\]\}(.*)`/, (_, end: string) =>
    FEATURES.filter(([label]) => label !== 'Mail')
      .map(([label]) => `\`${label}${end}\``)
      .join(' trouble: '),
  )
  .replace(/\$\{[^}]+\}/g, '7');

test('the service still says each of these sentences', () => {
  const inCode = code.replace(/\d+(?:\.\d+)?/g, '7');
  const isSaid = (words: string) => inCode.includes(words.replace(/\{\{\w+\}\}|\d+/g, '7'));
  expect(Object.values(english.serverSays).filter((words) => !isSaid(words))).toEqual([]);
});

/** Answers to programs alone: no screen leads there, or it has words of its own. */
const FOR_PROGRAMS = [
  /^"7" is not /,
  // Says what is wrong with a file that only the server's owner can open.
  /^7 is not set up: 7 7\.$/,
  /^(?:The (?:request|access token|recogniser|guide)|This (?:page|place|address|recording)|Nobody waits) /,
  /^(?:No snippet has this trigger|Please sign in|Say which teams to list)\.$/,
  /^There is (?:no speech in this recording|nothing at this address)\.$/,
  /^This (?:is not your account|snippet is not one of yours)\.$/,
  // In the log of mails.
  /^(?:It has not left yet\.|error)$/,
];

test('every refusal that people can read is known in their language', () => {
  const literal = String.raw`('(?:[^'\\\n]|\\.)+'|"(?:[^"\\\n]|\\.)+"|\`(?:[^\`\\]|\\.)+\`)`;
  const before = [
    String.raw`\b(?:invalid|forbidden|limitReached|notFound|conflict|notConfigured|outsideFailed|textBetween)\(\s*`,
    String.raw`\bnew Problem\(\s*\w+,\s*'\w+',\s*`,
    String.raw`\b(?:error|missing|trouble):\s`,
    String.raw`\(message = `,
  ];
  const refusals = before
    .flatMap((start) => [...code.matchAll(new RegExp(start + literal, 'g'))])
    .map(([, words]) => words!.slice(1, -1))
    .filter((words) => !FOR_PROGRAMS.some((known) => known.test(words)));
  expect(refusals.length).toBeGreaterThan(100);
  expect(refusals.filter((words) => translateServerWords('de', words) === words)).toEqual([]);
});
