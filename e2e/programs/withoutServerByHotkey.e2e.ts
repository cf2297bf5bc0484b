/** What the program offers to who presses a hotkey, with a server that answers, refuses or hangs from the start on. */
import { test } from 'vitest';
import { tryFromTheStart } from '../harness/unsureServer.ts';

test.each(['reachable', 'refused', 'hanging'] as const)(
  'the server is %s',
  tryFromTheStart('hotkey'),
  180_000,
);
