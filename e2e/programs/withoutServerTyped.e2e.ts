/** What the program offers to who types triggers, with a server that answers, refuses or hangs from the start on. */
import { test } from 'vitest';
import { tryFromTheStart } from '../harness/unsureServer.ts';

test.each(['reachable', 'refused', 'hanging'] as const)(
  'the server is %s',
  tryFromTheStart('inline'),
  180_000,
);
