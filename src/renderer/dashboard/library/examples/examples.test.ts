import { expect, test } from 'vitest';
import { resourceExamplesReducer } from '#renderer/dashboard/data/resourceExamplesReducer.ts';
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { addTag, checkTags } from './tagRules.ts';

const { GET_RESOURCE_EXAMPLES_SUCCESS, GET_RESOURCE_EXAMPLES_ERROR } = actionTypes;

test('pages add up; a failed one empties the list, and no list adds nothing', () => {
  const page = (data: unknown) => ({ type: GET_RESOURCE_EXAMPLES_SUCCESS, payload: { data: { data } } });
  const two = [page([{ id: 1 }, { id: 2 }]), page([{ id: 3 }]), page(null)].reduce(
    resourceExamplesReducer,
    undefined,
  )!;
  expect(two.resourceExamples.map(({ id }) => id)).toEqual([1, 2, 3]);
  const failed = resourceExamplesReducer(two, { type: GET_RESOURCE_EXAMPLES_ERROR });
  expect(failed.resourceExamples).toEqual([]);
});

const FIVE = ['a', 'b', 'c', 'd', 'e'];

test.each([
  [[], ' Q4 ', 'filter', ['Q4']],
  [[], ' Q4 ', 'form', ['q4']],
  [['css'], 'CSS', 'filter', { key: 'resourceCenter.tagAlreadyAdded' }],
  [FIVE, 'f', 'form', { key: 'resourceCenter.maxTagsError' }],
  [[], 'a/b', 'form', { text: expect.stringContaining('only contain') }],
  [[], 'x'.repeat(36), 'form', { text: expect.stringContaining('35') }],
] as const)('%j and then %j in a %s', (tags, typed, variant, result) => {
  expect(addTag(tags, typed, variant)).toEqual(result);
});

test('a changed list is taken whole or not at all', () => {
  expect(checkTags(['CSS', 'css'], 'filter')).toEqual({ key: 'resourceCenter.tagAlreadyAdded' });
  expect(checkTags([...FIVE, 'f'], 'form')).toEqual({ key: 'resourceCenter.maxTagsError' });
  expect(checkTags(['A', 'b'], 'form')).toEqual(['a', 'b']);
});
