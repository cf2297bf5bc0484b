import { describe, expect, test } from 'vitest';
import type { ImportPreview } from '#renderer/snippets/snippetImport.ts';
import {
  buildDefaultSelection,
  buildImportableKeys,
  extensionOf,
  reasonGroupsOf,
  rowsOf,
  topReasonOf,
} from './importRules.ts';
import { decodeText } from './readTextFile.ts';

const previewOf = (triggers: string[], changes: Partial<ImportPreview> = {}) =>
  ({
    format: 'csv',
    items: triggers.map((key) => ({ prefix: ';', key, name: key, value: key })),
    collisionsExisting: [],
    replacesSamples: [],
    ...changes,
  }) as unknown as ImportPreview;

const statuses = (preview: ImportPreview, selection = buildDefaultSelection(buildImportableKeys(preview))) =>
  rowsOf(preview, selection).map(({ status }) => status);

describe('the rows of a preview', () => {
  test('a trigger comes once, by its first row, and never over one that is there', () => {
    const preview = previewOf(['a', 'A', 'b', 'c'], { collisionsExisting: [';b', ';C'] });
    expect(buildImportableKeys(preview).map(({ key }) => key)).toEqual([';a', ';c']);
    expect(statuses(preview)).toEqual(['ok', 'duplicate', 'existing', 'ok']);
    expect(statuses(preview, new Set([';c']))).toEqual(['unpicked', 'duplicate', 'existing', 'ok']);
  });

  test('all rows of the program’s own export come', () => {
    expect(statuses(previewOf(['a', 'a'], { format: 'own' }))).toEqual(['ok', 'ok']);
  });
});

test('reasons that this window doesn’t know are one group', () => {
  const groups = reasonGroupsOf({
    unconvertibleReasons: { new: 2, valueEmpty: 1, newer: 3 },
    unconvertibleRows: [
      { label: 'a', reason: 'valueEmpty' },
      { label: '', reason: 'new' },
      { label: 'b', reason: 'newer' },
    ],
  });
  expect(groups).toEqual([
    { code: 'valueEmpty', count: 1, labels: ['a'] },
    { code: 'other', count: 5, labels: ['b'] },
  ]);
  expect(topReasonOf({ new: 2, newer: 3, newest: 3 })).toBe('newer');
  expect(['a.tar.CSV', 'csv', 'a.textexpander'].map(extensionOf)).toEqual(['csv', undefined, undefined]);
});

test.each([
  ['utf-8', 'de', [0xef, 0xbb, 0xbf, 0xc3, 0xbc]],
  ['utf-16 with a mark', 'de', [0xff, 0xfe, 0xfc, 0]],
  ['utf-16 without', 'de', [0xfc, 0, 0x61, 0, 0x62, 0], 'üab'],
  ['utf-8 with a broken letter', 'de', [...new TextEncoder().encode('äöüß'), 0xc3], 'äöüß\uFFFD'],
  ['windows-1252', 'de', [0xfc]],
  ['windows-1251', 'ru', [0xfc], 'ь'],
])('reads %s', (_, locale, bytes, text = 'ü') => {
  expect(decodeText(new Uint8Array(bytes), locale)).toBe(text);
});
