import { describe, expect, it } from 'vitest';
import { createTranslate, staticT } from './translate.ts';
import type { TranslationTable } from './translationTable.ts';

const credits = (variants: Record<string, string>) => ({ usage: { credits: 'plain', ...variants } });

const t = createTranslate(
  new Map<string, TranslationTable>([
    [
      'en',
      {
        usage: { credits: 'credits', credits_one: 'credit' },
        greeting: { hello: 'Hello {{name}}, {{name}}! {{other}}', only: 'Only English' },
      },
    ],
    ['fr', credits({ credits_one: 'one' })],
    ['it', credits({ credits_one: 'one' })],
    ['ja', { ...credits({}), greeting: { hello: '' } }],
    ['ro', credits({ credits_one: 'one', credits_few: 'few', credits_other: 'other' })],
  ]),
);

describe('translate', () => {
  it.each([
    ['en', 1, 'credit'],
    ['en', 0.5, 'credits'],
    ['en', '1', 'credits'],
    ['fr', 0, 'one'],
    ['it', 0, 'plain'],
    ['ja', 1, 'plain'],
    ['ro', 1, 'one'],
    ['ro', 0, 'few'],
    ['ro', 19, 'few'],
    ['ro', 20, 'other'],
    ['pt-BR', 1, 'credit'],
  ])('chooses the plural form of %s for %j: %s', (locale, count, text) => {
    expect(t(locale, 'usage.credits', { count })).toBe(text);
  });

  it('falls back to English, then to the key', () => {
    expect(t('fr', 'greeting.only')).toBe('Only English');
    expect(t('', 'greeting.only')).toBe('Only English');
    expect(t('ja', 'greeting.hello')).toBe('');
    for (const key of [
      'greeting',
      'greeting.only.more',
      'no.such',
      'constructor.name',
      'greeting.toString',
    ]) {
      expect(t('en', key)).toBe(key);
    }
    expect(t('en', 'no.{{name}}', { name: 'text' })).toBe('no.text');
  });

  it('puts values in as they are', () => {
    expect(t('en', 'greeting.hello', { name: '$& {x}' })).toBe('Hello $& {x}, $& {x}! {{other}}');
    expect(t('en', 'greeting.hello', { name: null, other: 0 })).toBe('Hello , ! 0');
    expect(t('en', 'greeting.hello', { name: '{{other}}', other: 'later' })).toBe(
      'Hello later, later! later',
    );
  });

  it('leaves the number of cancelled windows to its screen', () => {
    const text = staticT('en', 'adminDashboard.maintenanceWindows.forceClearSuccess', { n: 3 });
    expect(text).toBe('Force-clear sent. Cancelled {n} scheduled window(s).');
  });
});
