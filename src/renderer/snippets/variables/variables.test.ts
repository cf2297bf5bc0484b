// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { checkChoice, faultyOption } from './choiceCheck.ts';
import { proposedFieldName } from './fieldNames.ts';

test.each([
  ['', 'replacement1'],
  ['[#replacement7#] [#replacement2#]', 'replacement8'],
  ['[#myreplacement3#] replacement9', 'replacement4'],
])('after %j comes %s', (value, name) => {
  expect(proposedFieldName(value)).toBe(name);
});

const options = [
  { label: ' Dr. ', html: '<p>Dr.</p>' },
  { label: 'None', html: '<p> </p><p></p>' },
];
const snippet = { takenNames: new Set(['title']), replacementNames: new Set(['name']), isNew: true };

test('a list is saved in its stored form, with nothing for an option without text', () => {
  const { choice } = checkChoice({ name: 'cafe\u0301', options }, snippet);
  expect(choice).toEqual({
    name: 'caf\u00e9',
    options: [
      { label: 'Dr.', html: '<p>Dr.</p>' },
      { label: 'None', html: '' },
    ],
  });
});

test('the fault that is told is the one to mend first', () => {
  const fault = (name: string, isNew = true) => checkChoice({ name, options }, { ...snippet, isNew }).fault;
  expect(['title', 'name', ''].map((name) => fault(name))).toEqual([
    'duplicateName',
    'usedByReplacement',
    'invalidName',
  ]);
  expect(fault('name', false)).toBeUndefined();
  expect(faultyOption([...options, { label: '', html: '' }])).toBe(2);
  expect(faultyOption(options)).toBe(-1);
});
