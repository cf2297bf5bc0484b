import { expect, test } from 'vitest';
import { hearing } from './x11LossHeard.ts';
import type { SelectionNews } from './x11SelectionNews.ts';

const WRITER = 5;
const windowOf = (client: number) => (client << 21) + 7;
const asked = (client: number): SelectionNews => ({ kind: 'asked', window: 1, requestor: windowOf(client) });
const answered = (client: number, refused = false): SelectionNews => ({
  kind: 'answered',
  property: 1,
  requestor: windowOf(client),
  target: 300,
  refused,
});
const pong: SelectionNews = { kind: 'message', data: [400, 1] };
const latePong: SelectionNews = { kind: 'message', data: [400, 0] };

test.each<[string, SelectionNews[], boolean]>([
  ['it has not read its events', [], false],
  ['it answers an earlier ping', [latePong], false],
  ['it has no questions', [pong], true],
  ['it still waits for the formats', [asked(WRITER), pong], false],
  ['it has the formats, but may ask more', [asked(WRITER), answered(WRITER)], false],
  ['it has the formats', [asked(WRITER), pong, answered(WRITER)], true],
  ['it was refused', [asked(WRITER), pong, answered(WRITER, true)], true],
  ['somebody else waits', [asked(6), pong], true],
  ['somebody else has the formats', [asked(WRITER), asked(6), pong, answered(6)], false],
])('an application that lost the clipboard: %s', (_, news, over) => {
  const { take, isOver } = hearing(WRITER, ([name, at]) => name === 400 && at === 1);
  for (const one of news) take([one]);
  expect(isOver()).toBe(over);
});
