// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { translationTables } from '#shared/translationTables.ts';
import { forgetOtherLanguages, loadLanguage } from './loadLanguage.ts';
import { installFakeBridge } from './testing/fakeBridge.ts';

const known = () => [...translationTables.keys()];

test('a window keeps English, the language that it shows, and the one that was chosen last', async () => {
  const answers = new Map<string, () => void>();
  installFakeBridge({
    readLanguageTexts: ((code: string) =>
      new Promise((resolve) => answers.set(code, () => resolve(code === 'xx' ? null : { code })))) as never,
  });
  const load = async (code: string) => {
    const loaded = loadLanguage(code);
    answers.get(code)?.();
    return loaded;
  };
  expect(await load('de')).toBe(true);
  expect(await load('fr')).toBe(true);
  forgetOtherLanguages('de');
  expect(known()).toEqual(['en', 'de', 'fr']);
  forgetOtherLanguages('fr');
  expect(known()).toEqual(['en', 'fr']);

  // The slower answer is no longer wanted.
  const german = loadLanguage('de');
  expect(await load('it')).toBe(true);
  answers.get('de')?.();
  expect(await german).toBe(false);
  expect(known()).toEqual(['en', 'fr', 'it']);

  expect(await load('xx')).toBe(false);
  expect(await load('en')).toBe(false);
  forgetOtherLanguages('en');
  expect(known()).toEqual(['en']);
});
