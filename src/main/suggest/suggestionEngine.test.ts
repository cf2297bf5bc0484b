import { describe, expect, test } from 'vitest';
import { runAtOnce } from '#main/triggers/slices.ts';
import { SUGGEST_PRESETS, type SuggestTuning } from '#shared/suggest/suggestTuning.ts';
import { foldText } from './foldText.ts';
import { previewOf, valueWordsOf } from './snippetText.ts';
import { SuggestionEngine, type SuggestRow } from './suggestionEngine.ts';

/** "prefix|key": what it says. */
const rowsOf = (snippets: Record<string, string | Partial<SuggestRow>>): SuggestRow[] =>
  Object.entries(snippets).map(([literal, given], index) => {
    const [key = '', prefix = ''] = literal.split('|').reverse();
    const row = typeof given === 'string' ? { value: given } : given;
    return { id: index + 1, key, prefix, name: '', value: 'something else', aliases: null, ...row };
  });

const engineWith = (
  snippets: Record<string, string | Partial<SuggestRow>>,
  tuning: Partial<SuggestTuning> = SUGGEST_PRESETS.balanced,
  uses?: Map<number, number>,
) => {
  const engine = new SuggestionEngine(tuning);
  engine.rebuild(rowsOf(snippets), uses);
  return engine;
};

const proposed = (engine: SuggestionEngine, word: string) =>
  engine.query(word)?.items.map(({ literal }) => literal) ?? [];

test.each([
  ['Straße', 'strasse'],
  ['Œuvre', 'oeuvre'],
  ['ک', 'ك'],
  ['й', 'й'],
  ['don’t', "don't"],
])('%s folds to %s', (text, folded) => {
  expect(foldText(text)).toBe(folded);
});

test('words and preview are taken from the text, not from its markup', () => {
  const html = '<style>p { color: red }</style><p>Hi&nbsp;[#name#], it&#39;s &euro;5 &amp; up</p>';
  expect(valueWordsOf(html)).toEqual(['hi', "it's", '5', 'up']);
  expect(previewOf(html)).toBe('Hi [#name#], it&#39;s &euro;5 & up');
  expect(previewOf('é'.repeat(80))).toHaveLength(80);
  expect(previewOf('😀'.repeat(81))).toBe(`${'😀'.repeat(79)}…`);
});

test('a snippet full of open brackets is read in no time', () => {
  const started = performance.now();
  valueWordsOf('<[#'.repeat(33_000));
  expect(performance.now() - started).toBeLessThan(500);
});

describe('query', () => {
  test.each([
    ['balanced', ';s', [';sig']],
    ['balanced', 'sig', [';sig']],
    ['balanced', 'si', []],
    ['quiet', ';sig', []],
    ['quiet', 'sig', []],
  ] as const)('a %s engine proposes for "%s": %j', (level, typed, literals) => {
    expect(proposed(engineWith({ ';|sig': 'Regards' }, SUGGEST_PRESETS[level]), typed)).toEqual(literals);
  });

  test('the quiet level counts only what follows the prefix', () => {
    const engine = engineWith({ ';|signature': 'Regards' }, SUGGEST_PRESETS.quiet);
    expect([proposed(engine, ';sig'), proposed(engine, ';sign')]).toEqual([[], [';signature']]);
  });

  test('a complete trigger proposes nothing, also that of the demo; a snippet without text blocks nothing', () => {
    const engine = engineWith({
      ';|hello': { id: -1, value: 'Hi' },
      ';|helloworld': 'Hello world',
      ';|empty': '<p> </p>',
      ';|emptyhanded': 'Nothing',
    });
    expect(proposed(engine, ';HELLO')).toEqual([]);
    expect(proposed(engine, ';empty')).toEqual([';emptyhanded']);
    expect(proposed(engine, ';hell')).toEqual([';helloworld']);
  });

  test('triggers come first, short ones before long ones; then names, often used ones first; five at most', () => {
    const engine = engineWith(
      {
        ';|thank1': { name: 'x' },
        ';|thx': { name: 'Thank you' },
        ';|tk': { name: 'Thanks a lot' },
        ';|thankyou': { name: 'y' },
        ';|tnk': { name: 'Many thanks' },
      },
      SUGGEST_PRESETS.balanced,
      new Map([[3, 7]]),
    );
    expect(proposed(engine, 'than')).toEqual([';thank1', ';thankyou', ';tk', ';thx']);
  });

  test('accents must match in triggers and not in names', () => {
    const engine = engineWith({ café: 'x', ';|k': { name: 'Café opening hours' } });
    expect(proposed(engine, 'caf')).toEqual(['café', ';k']);
    expect(proposed(engine, 'cafe')).toEqual([';k']);
  });

  test('words of the content count for the eager, common ones in a large library do not', () => {
    const filled = (holders: number, size: number) =>
      Object.fromEntries(
        Array.from({ length: size }, (_, index) => [
          `;|k${index}`,
          index < holders ? 'invoice attached' : 'x y',
        ]),
      );
    const found = (holders: number, size: number) =>
      proposed(engineWith(filled(holders, size), SUGGEST_PRESETS.eager), 'invo').length;
    expect([found(2, 10), found(3, 10), found(5, 9)]).toEqual([2, 0, 5]);
    expect(proposed(engineWith(filled(2, 10)), 'invo')).toEqual([]);
  });
});

describe('after a few changes', () => {
  const words = ['invoice', 'attached', 'regards', 'tomorrow', 'delivery', 'street', 'garden', 'window'];
  const { random, at } = (() => {
    let seed = 7;
    const random = (below: number) => {
      seed = (seed * 48_271) % 2_147_483_647;
      return seed % below;
    };
    return { random, at: (list: string[]) => list[random(list.length)]! };
  })();
  const randomRow = (id: number): SuggestRow => ({
    id,
    key: at(words).slice(0, 3 + random(4)),
    prefix: at([';', '']),
    name: `${at(words)} ${at(words)}`,
    value: random(6) === 0 ? '' : Array.from({ length: 2 + random(9) }, () => at(words)).join(' '),
    aliases: random(3) === 0 ? [`${at(words)} ${at(words)} ${at(words)}`] : null,
  });
  /** Where two rank alike, either may come first. */
  const shown = (engine: SuggestionEngine, word: string) =>
    engine.query(word)?.items.map(({ matchKind, literal, name }) => (matchKind === 'key' ? literal : name));
  const sorted = (found: { id: unknown }[] | undefined) => (found ?? []).map(({ id }) => id).sort();

  test('it answers as if it had read the library anew', () => {
    const rows = new Map(Array.from({ length: 30 }, (_, index) => [index + 1, randomRow(index + 1)]));
    const uses = new Map<number, number>();
    const engine = new SuggestionEngine(SUGGEST_PRESETS.eager);
    engine.rebuild([...rows.values()]);
    for (let round = 0; round < 60; round += 1) {
      const changes = new Map<number, SuggestRow | null>();
      for (let count = random(4); count >= 0; count -= 1) {
        const id = 1 + random(35);
        changes.set(id, random(4) === 0 ? null : randomRow(id));
      }
      for (const [id, row] of changes) {
        if (row) rows.set(id, row);
        else rows.delete(id);
      }
      uses.set(1 + random(30), round);
      expect(runAtOnce(engine.changeSteps(changes, uses))).toBe(true);
      const anew = new SuggestionEngine(SUGGEST_PRESETS.eager);
      anew.rebuild([...rows.values()], uses);
      expect(engine.size).toBe(anew.size);
      for (const word of words) {
        const typed = word.slice(0, 5);
        expect(shown(engine, typed)).toEqual(shown(anew, typed));
        const tail = `${at(words)} ${at(words)} ${typed}`;
        expect(sorted(engine.queryPhrases(tail, typed, 100))).toEqual(
          sorted(anew.queryPhrases(tail, typed, 100)),
        );
        for (const id of rows.keys()) expect(engine.typedSpanFor(id, tail)).toBe(anew.typedSpanFor(id, tail));
      }
    }
  });

  test('it says when there is no room left, and leaves the demo to a rebuild', () => {
    const engine = engineWith({ ';|sig': 'Regards' });
    const text = (id: number) => ({ ...randomRow(id), value: 'word '.repeat(1500) });
    const take = (id: number) => runAtOnce(engine.changeSteps(new Map([[id, text(id)]])));
    expect([take(2), take(3), take(4), take(-1)]).toEqual([true, true, false, false]);
    expect(engine.size).toBe(3);
  });
});

describe('typedSpanFor', () => {
  const engine = engineWith({
    ';|ty': 'Thank you for your order, it ships tomorrow',
    ty2: 'Thank you for your order, it ships tomorrow',
  });
  test.each([
    [1, 'ok. thank you for', 'thank you for'],
    [1, 'we say it ships tom', null],
    [1, 'we say it ships tomorrow', 'it ships tomorrow'],
    [1, 'see ;thank', ';thank'],
    [1, 'see (thank', 'thank'],
    [2, 'see ;thank', 'thank'],
    [1, 'nothing', null],
    [9, 'thank', null],
  ])('snippet %i, typed "%s": %j', (id, tail, span) => {
    expect(engine.typedSpanFor(id, tail)).toBe(span);
  });
});

describe('queryPhrases', () => {
  const library = {
    ';|omw': { name: 'On my way home', value: 'On my way! I’ll be there in 10 minutes.' },
    ';|bill': {
      name: '',
      value: 'Please find the invoice attached to this mail.',
      aliases: ['here is your bill'],
    },
  };
  test.each([
    ['balanced', 'see you, on my way I’ll', ['on my way I’ll']],
    ['balanced', 'on my way', ['on my way']],
    ['eager', 'on my way', ['on my way']],
    ['eager', 'the invoice at', ['the invoice at']],
    ['balanced', 'the invoice at', []],
    ['eager', 'here is your', ['here is your']],
    ['eager', 'nothing at all', []],
  ] as const)('%s, "%s": %j', (level, tail, tails) => {
    const engine = engineWith(library, SUGGEST_PRESETS[level]);
    expect(engine.queryPhrases(tail, 'x').map(({ matchedTail }) => matchedTail)).toEqual(tails);
  });

  test('a complete trigger recalls nothing, and a snippet without a name goes by its trigger', () => {
    const engine = engineWith(library, SUGGEST_PRESETS.eager);
    expect(engine.queryPhrases('the invoice attached', ';bill')).toEqual([]);
    expect(engine.queryPhrase('the invoice attached', 'attached')?.name).toBe(';bill');
  });
});
