import { expect, test } from 'vitest';
import { columnsWithoutPlace } from './fittingColumns.ts';

const columns = [
  { field: 'keys', width: 200 },
  { field: 'name', minWidth: 150 },
  { field: 'text' },
  { field: 'created', width: 200 },
  { field: 'actions', width: 100 },
];

test.each([
  [790, []],
  [789, ['created']],
  [589, ['created', 'text']],
  [449, ['created', 'text', 'keys']],
  [10, ['created', 'text', 'keys']],
])('%i pixels do without %j', (room, without) => {
  expect(columnsWithoutPlace(columns, room)).toEqual(without);
});
