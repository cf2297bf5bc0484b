// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { installFakeBridge } from '../foundation/testing/fakeBridge.ts';
import { appUtils } from './appUtils.ts';

test('hotkeys carry the names of the keys that this computer has', () => {
  installFakeBridge({}, { platform: 'darwin' });
  expect(appUtils.replaceCtrlWithCommandOnMacOs('CommandOrControl+Alt+K')).toBe('Command+Option+K');
  installFakeBridge({}, { platform: 'win32' });
  expect(appUtils.replaceAllMacCommandsForTriggers([{ name: 'CommandOrControl+Alt+K' }])).toEqual([
    { name: 'Ctrl+Alt+K' },
  ]);
  expect(appUtils.getEffectiveAiEnhanceHotkey('Alt + Shift + K')).toBe('Alt + Shift + K');
  installFakeBridge({}, { platform: 'linux' });
  expect(appUtils.getEffectiveAiEnhanceHotkey('Alt + Shift + K')).toBe('Ctrl+Alt+K');
  expect(appUtils.getEffectiveAiEnhanceHotkey(null)).toBeNull();
});

test('a token tells its payload in any script', () => {
  const payload = Buffer.from(JSON.stringify({ name: 'Zoë Müller 山田??>' })).toString('base64url');
  expect(appUtils.parseJwt(`e30.${payload}.signature`)).toEqual({ name: 'Zoë Müller 山田??>' });
  expect(() => appUtils.parseJwt('nonsense')).toThrow();
});

test.each([
  ['<p>a &lt;b&gt;</p>', 'a <b>'],
  [`<p>${'x'.repeat(600)}</p>`, `${'x'.repeat(500)}...`],
  [`${'x'.repeat(499)}😀`, `${'x'.repeat(499)}...`],
  [null, ''],
])('the preview of %j', (value, text) => {
  expect(appUtils.snippetPreviewText(value)).toBe(text);
});

test.each([
  ['c++', undefined],
  ['.net', undefined],
  ['', 'Tag must be at least 1 character.'],
  ['x'.repeat(36), 'Tag cannot exceed 35 characters.'],
  ['ıstanbul', 'Tag can only contain letters, numbers, +, #, -, or .'],
])('the tag %j', (tag, problem) => {
  expect(appUtils.validateTag(tag)).toBe(problem);
});

test('titles', () => {
  expect(appUtils.toTitleCase('hELLO wORLD')).toBe('Hello World');
  expect(appUtils.toTitleCase('')).toBe('-');
});

test.each([
  ['under the lower edge', 470, 490, 'start'],
  ['at the upper edge', 20, 40, 'end'],
  ['in the middle', 200, 220, undefined],
])('a selected row %s comes into view', (_, top, bottom, block) => {
  document.body.innerHTML = '<ul><li></li><li class="selected"></li></ul>';
  const list = document.querySelector('ul')!;
  const row = document.querySelector('.selected')!;
  list.getBoundingClientRect = () => new DOMRect(0, 0, 100, 500);
  row.getBoundingClientRect = () => new DOMRect(0, top, 100, bottom - top);
  const scroll = vi.spyOn(row, 'scrollIntoView').mockImplementation(() => {});
  appUtils.scrollToElement({ current: list });
  expect(scroll.mock.calls).toEqual(block ? [[{ behavior: 'smooth', block }]] : []);
});
