// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { keepMenuToFields } from './fieldMenu.ts';

keepMenuToFields();

test.each([
  ['<p id="at">text</p>', false],
  ['<input id="at" type="checkbox">', false],
  ['<input id="at">', true],
  ['<textarea id="at"></textarea>', true],
  ['<div contenteditable="true"><p id="at">text</p></div>', true],
  ['<div contenteditable="true"><a id="at" href="x">text</a></div>', false],
])('a right-click in %s opens a menu: %s', (html, opens) => {
  document.body.innerHTML = html;
  const click = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, composed: true });
  expect(document.querySelector('#at')!.dispatchEvent(click)).toBe(opens);
});
