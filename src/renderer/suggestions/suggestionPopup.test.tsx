// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import type { SuggestionCardModel } from '#shared/records.ts';
import SuggestionPopup from './SuggestionPopup.tsx';

const item = (id: number, name: string) =>
  ({ id, literal: `;k${id}`, name, preview: `text ${id}`, matchKind: 'key' }) as const;
const MODEL: SuggestionCardModel = {
  word: 'k',
  items: [],
  selectedIndex: 0,
  fresh: false,
  saveOffer: null,
  recall: null,
  arrows: true,
};

let bridge: ReturnType<typeof installFakeBridge>;
beforeEach(() => {
  localStorage.clear();
  bridge = installFakeBridge();
  render(<SuggestionPopup />);
});
afterEach(cleanup);

const show = (model: Partial<SuggestionCardModel>) =>
  act(() => bridge.emit('SuggestionCardModel', { ...MODEL, ...model }));
const rows = () => screen.queryAllByRole('option').map((row) => row.textContent);
const offer = { phrase: 'see you tomorrow', count: 3 };

test('rows come before an offer, and a row without a name goes by its trigger', () => {
  show({ items: [item(1, 'One'), item(2, '')], selectedIndex: 1, saveOffer: offer });
  expect(rows()).toEqual([';k1Onetext 1', ';k2;k2text 2']);
  expect(screen.getAllByRole('option')[1]?.getAttribute('aria-selected')).toBe('true');
  show({ saveOffer: offer });
  expect(rows()).toEqual(['💾Save as snippetsee you tomorrow · typed ×3']);
  show({});
  expect(rows()).toEqual([]);
});

test.each([
  ['one found by its trigger', { items: [item(1, 'a')] }, true],
  ['one that is typed out', { items: [item(1, 'a')], recall: { replaces: 'x' } }, false],
  ['two that are typed out', { items: [item(1, 'a'), item(2, 'b')], recall: { replaces: 'x' } }, true],
  ['keys that stay with the application', { items: [item(1, 'a'), item(2, 'b')], arrows: false }, false],
])('the hint for the arrow keys, with %s: %s', (_what, model, hinted) => {
  show(model);
  expect(screen.queryByText('↑↓') !== null).toBe(hinted);
});

test('a press tells at once, and never takes the keyboard', () => {
  show({ items: [item(7, 'Seven')] });
  expect(fireEvent.mouseDown(screen.getByText('Seven'))).toBe(false);
  expect(fireEvent.mouseDown(screen.getByRole('button'))).toBe(false);
  show({ saveOffer: offer });
  fireEvent.mouseDown(screen.getByText('Save as snippet'));
  expect(bridge.messages).toEqual([
    { name: 'acceptPopupRow', payload: { id: 7 } },
    { name: 'turnOffSuggestFeature', payload: { feature: 'suggestions' } },
    { name: 'acceptPopupSaveOffer', payload: {} },
  ]);
});

test('texts come from the other windows, each with an English one behind it', () => {
  localStorage.setItem('zqOverlayStrings', JSON.stringify({ insert: 'einfügen', dismiss: '' }));
  localStorage.setItem('theme', 'light');
  localStorage.setItem('locale', 'de');
  show({ items: [item(1, 'a')] });
  expect([screen.getByText('einfügen'), screen.getByText('dismiss')]).toHaveLength(2);
  expect(document.documentElement.dataset.theme).toBe('light');
  expect(document.documentElement.lang).toBe('de');
});
