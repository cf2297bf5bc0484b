// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { fillInFormOf, noAnswers } from './fillInForm.ts';

const formOf = (value: string) =>
  fillInFormOf({ __session: 1, resource: { value, type: 'text' } } as never, {}, (key) => key);

test('the fields stand in the order of the text, numbered ones first', () => {
  const { fields } = formOf('<p>[#b#] [#10#] [#2#] [#a#] [#b#] [#first name#]</p>');
  expect(fields.map(({ key }) => key)).toEqual(['2', '10', 'b', 'a']);
});

test('every field starts open, whatever it is called', () => {
  const { values, picks } = noAnswers(formOf('<p>[#constructor#] [#toString#]</p>'));
  expect([values.constructor, picks.toString]).toEqual(['', null]);
});
