import { expect, test } from 'vitest';
import { createTurns } from './turns.ts';

test('a few run, a few wait for them in order, the rest is refused; others have turns of their own', async () => {
  const turns = createTurns({ atOnce: 2, waiting: 2 });
  const log: string[] = [];
  const ends: (() => void)[] = [];
  const work = (name: string, whose = 'ann') =>
    turns.run(whose, async () => {
      log.push(name);
      await new Promise<void>((end) => ends.push(end));
    });
  const all = ['a', 'b', 'c', 'd'].map((name) => work(name));
  await expect(work('e')).rejects.toMatchObject({ status: 429 });
  const other = work('f', 'bob');
  await expect.poll(() => log).toEqual(['a', 'b', 'f']);
  ends[0]!();
  await expect.poll(() => log).toEqual(['a', 'b', 'f', 'c']);
  while (log.length < 5 || ends.length) {
    for (const end of ends.splice(0)) end();
    await Promise.resolve();
  }
  await Promise.all([...all, other]);
  expect(log.at(-1)).toBe('d');
  await expect(Promise.race([work('g'), Promise.resolve('running')])).resolves.toBe('running');
});
