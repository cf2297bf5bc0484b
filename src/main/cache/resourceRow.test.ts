import { expect, test } from 'vitest';
import { resourceToRow, rowToResource } from './resourceRow.ts';

const choices = [{ name: 'size', options: [{ label: 'S', html: 'S' }] }];

test('either spelling of a field arrives; the first one that is there wins', () => {
  const camel = { userId: 5, teamId: '7', companyId: 9, teamName: 'Ops', tabSize: 2, terminalType: 'bash' };
  const snake = {
    user_id: 5,
    team_id: 7,
    company_id: 9,
    team_name: 'Ops',
    tab_size: '2',
    terminal_type: 'bash',
  };
  const rest = { id: 1, key: 'hi', variableChoices: choices, aliases: ['a'] };
  const read = rowToResource(resourceToRow({ ...rest, ...camel, updatedAt: 'u', createdAt: 'c' }));
  expect(read).toMatchObject({ ...rest, ...camel, teamId: 7, updatedAt: 'u', createdAt: 'c' });
  expect(rowToResource(resourceToRow({ ...rest, ...snake, updated_at: 'u', created_at: 'c' }))).toEqual(read);
  expect(resourceToRow({ id: 1, user_id: null, userId: 6 }).user_id).toBe(6);
});

test.each([
  ['an absent key is empty', { key: null }, { key: '' }],
  ['absent texts read as empty', {}, { name: '', value: '', type: '', updatedAt: '', createdAt: '' }],
  ['an empty prefix is none', { prefix: '' }, { prefix: null }],
  ['an alias text is kept but only a list is read', { aliases: 'one' }, { aliases: null }],
  ['a JSON text of aliases is read', { aliases: '["one"]' }, { aliases: ['one'] }],
  ['no choices', { variableChoices: [] }, { variableChoices: null }],
  ['choices in the other spelling', { variable_choices: choices }, { variableChoices: null }],
  ['fields that can’t be stored', { theme: { dark: true }, name: true }, { theme: null, name: '' }],
])('%s', (_, input, expected) => {
  expect(rowToResource(resourceToRow({ id: 1, ...input }))).toMatchObject(expected);
});

test.each([{}, { id: null }, { id: 'x' }, { id: 1.5 }])(
  'a snippet without a whole id is refused: %o',
  (row) => {
    expect(() => resourceToRow(row)).toThrow(TypeError);
  },
);
