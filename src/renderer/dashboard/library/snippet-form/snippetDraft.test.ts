import { describe, expect, it } from 'vitest';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { nextPage } from '../list/nextPage.ts';
import { prefillFromPhrase } from './prefillFromPhrase.ts';
import { bodyOf, draftOf, newDraft, withType } from './snippetDraft.ts';
import { snippetErrors } from './snippetErrors.ts';

const ROW = {
  id: 7,
  key: 'sig',
  prefix: null,
  name: 'Signature',
  type: 'text',
  value: '<p>Ada</p>',
  variableChoices: [{ name: 'city', options: [] }],
  resource_folders_ids: [3],
  folder_name: 'Letters',
} as unknown as Snippet;

describe('a snippet that is written', () => {
  it('is saved as it was read', () => {
    expect(bodyOf(draftOf(ROW))).toEqual({
      name: 'Signature',
      key: 'sig',
      prefix: null,
      type: 'text',
      value: '<p>Ada</p>',
      variableChoices: ROW.variableChoices,
      resource_folders_ids: [3],
      folder_name: 'Letters',
    });
  });

  it('takes its text along to another type, and keeps one that was there', () => {
    const draft = draftOf({ ...ROW, value: '<p>Dear <b>Ada</b>,</p><p>a &lt; b</p>' });
    const code = withType(draft, 'code');
    expect(code.values.code).toBe('Dear Ada,\na < b');
    const written = { ...code, values: { ...code.values, code: 'if (a < b)\n  c();' } };
    // Back again: the formatted text is still there.
    expect(withType(written, 'text').values.text).toBe(draft.values.text);
    const empty = { ...written, values: { ...written.values, text: '<p></p>' } };
    expect(withType(empty, 'text').values.text).toBe('<p>if (a &lt; b)<br>&nbsp; c();</p>');
  });

  it('has the text and the settings of its type only', () => {
    const draft = { ...draftOf(ROW), type: 'code' as const };
    draft.values.code = 'a()';
    expect(bodyOf(draft)).toMatchObject({ value: 'a()', language: 'javascript', tabSize: 2 });
    expect(bodyOf(draft).variableChoices).toBeNull();
    expect(bodyOf({ ...draft, type: 'terminal' })).not.toHaveProperty('language');
  });

  it.each([
    ['two\nlines & <', '<p>two<br>lines &amp; &lt;</p>'],
    ['<p>as <b>HTML</b></p>', '<p>as <b>HTML</b></p>'],
    ['text with <b>HTML</b>', '<p>text with <b>HTML</b></p>'],
    ['', ''],
  ])('begins with a proposed text: %j', (value, html) => {
    expect(newDraft(undefined, { value }).values.text).toBe(html);
  });
});

it.each([
  ['  Kind regards ', { name: 'Kind regards', key: 'kind', value: '<p>Kind regards</p>' }],
  ['write to <bob@example.org>', { value: '<p>write to &lt;bob@example.org&gt;</p>' }],
  ['🎉 we did it again today', { name: '🎉 we did it', key: 'phrase' }],
  ['Straßenbahnhaltestelle', { key: 'straßenbahnh' }],
])('makes a snippet of the phrase %j', (phrase, prefill) => {
  expect(prefillFromPhrase({ phrase, hash: 'h', count: 4 })).toMatchObject({
    prefix: ';',
    type: 'text',
    minerHash: 'h',
    count: 4,
    ...prefill,
  });
});

it.each([
  [{ name: ' a ' }, { name: 'manageResources.resourceNameMin' }],
  [{ name: `${'n'.repeat(70)} ` }, {}],
  [{ key: 'k'.repeat(25) }, { key: 'manageResources.keyTooLong' }],
  [{ key: 'saved'.repeat(6) }, {}],
  [{ prefix: ';a' }, { prefix: 'manageResources.prefixSymbolsOnly' }],
  [
    { values: { text: '<p></p>', code: 'left behind', terminal: '' } },
    { text: 'serverSays.enterSnippetText' },
  ],
])('says what is wrong with %j', (fields, wrong) => {
  const saved = { ...draftOf(ROW), key: 'saved'.repeat(6) };
  const errors = snippetErrors({ ...draftOf(ROW), ...fields }, saved);
  expect(Object.fromEntries(Object.entries(errors).map(([field, { key }]) => [field, key]))).toEqual(wrong);
});

it('lets a snippet be renamed that was saved without a text', () => {
  const saved = draftOf({ ...ROW, type: 'text', value: '<p></p><p></p>' });
  expect(snippetErrors({ ...saved, name: 'Another name' }, saved)).toEqual({});
  expect(Object.keys(snippetErrors(saved))).toEqual(['text']);
});

it('loads each row of the library once, in few steps', () => {
  const loads: number[] = [];
  for (let loaded = 0; loaded < 10_000; ) {
    const { page, pageSize } = nextPage(loaded);
    expect(page * pageSize).toBe(loaded);
    loads.push(pageSize);
    loaded += pageSize;
  }
  expect(loads.length).toBeLessThan(15);
});
