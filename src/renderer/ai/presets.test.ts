import { expect, it } from 'vitest';
import { languageDisplayName, TRANSLATE_TARGET_CODES, translateTargets } from './presets.ts';

const codes = (targets: { code: string }[]) => targets.map(({ code }) => code);

it.each([
  ['en', null, ['en'], []],
  ['zh', 'de', ['en', 'zh-Hans'], ['de']],
  ['pt-BR', 'pt', ['en', 'pt'], []],
  ['de_AT', 'xx', ['en', 'de'], []],
])('with the interface in %s and %s chosen last', (locale, last, pinned, recent) => {
  const targets = translateTargets(locale, last);
  expect([codes(targets.pinned), codes(targets.recent)]).toEqual([pinned, recent]);
  const all = [...targets.pinned, ...targets.recent, ...targets.rest];
  expect(codes(all).sort()).toEqual([...TRANSLATE_TARGET_CODES].sort());
});

it('names languages for their speakers and for the reader', () => {
  expect([languageDisplayName('de'), languageDisplayName('qqq-Hans')]).toEqual(['Deutsch', 'qqq']);
  expect(
    translateTargets('en', null)
      .rest.slice(0, 2)
      .map(({ name }) => name),
  ).toEqual(['Arabic', 'Bangla']);
});
