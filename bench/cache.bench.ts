import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { resourceCache } from '#main/cache/resourceCache.ts';
import type { SyncedRow } from '#shared/records.ts';
import { removeFolder } from '../e2e/harness/removeFolder.ts';
import { atMost, type Figure, noted, percentile, timed } from './figure.ts';
import { snippetWriter } from './snippets.ts';

const repeat = async (times: number, run: (round: number) => unknown): Promise<number[]> => {
  const took: number[] = [];
  for (let round = 0; round < times; round += 1) took.push(await timed(() => run(round)));
  return took;
};

const batch = { deletedIds: [], serverTime: new Date().toISOString(), fullSnapshot: false };

const measure = async (size: number, searchGoal: number): Promise<Figure[]> => {
  const writer = snippetWriter(size);
  const folder = mkdtempSync(join(tmpdir(), 'cache-bench-'));
  const named = (what: string) => `${what}, ${size.toLocaleString('en')} snippets`;

  /** One to three neighbouring words of a snippet, the last one half typed. */
  const typedWords = (rows: SyncedRow[]) => {
    const words = String(rows[Math.floor(writer.random() * size)]!.value).split(' ');
    const count = 1 + Math.floor(writer.random() * 3);
    const from = Math.floor(writer.random() * (words.length - count));
    const typed = words.slice(from, from + count).join(' ');
    const last = words[from + count - 1]!;
    return typed.slice(0, typed.length - Math.floor(last.length / 2));
  };

  try {
    const rows = Array.from({ length: size }, (_, at) => writer.snippet(at + 1));
    resourceCache.init(folder, 1);
    const filling = await timed(() =>
      resourceCache.applySync({ ...batch, updated: rows, fullSnapshot: true }),
    );
    const indexing = await timed(async () => {
      while (
        rows.some(({ key }, at) => at % 499 === 0 && resourceCache.searchLibrary(String(key)).length === 0)
      ) {
        await setTimeout(50);
      }
    });
    // The index is put in order in the background, as it is long before most searches.
    await setTimeout(size / 10);
    const opening: number[] = [];
    for (let round = 0; round < 20; round += 1) {
      resourceCache.close();
      opening.push(await timed(() => resourceCache.init(folder, 1)));
    }

    const queries = Array.from({ length: 400 }, () => typedWords(rows));
    const searching = await repeat(queries.length, (round) => {
      if (resourceCache.searchLibrary(queries[round]!).length === 0)
        throw new Error('a search found nothing');
    });
    /** One letter, the words that most snippets have, and what shows before anything is typed. */
    const broad = await repeat(200, (round) => {
      resourceCache.searchLibrary(['k', 'ro', 'min', 'ka', ''][round % 5]!);
    });
    const keys = queries.map(() => String(rows[Math.floor(writer.random() * size)]!.key));
    const lookingUp = await repeat(keys.length, (round) => resourceCache.getResourceByKey(keys[round]!));

    const edited = (round: number) =>
      rows
        .slice(round * 100, round * 100 + 100)
        .map((row) => ({ ...row, name: writer.text(20), value: writer.text(400) }));
    const deltas = Array.from({ length: 10 }, (_, round) => edited(round));
    const changing = await repeat(deltas.length, (round) =>
      resourceCache.applySync({ ...batch, updated: deltas[round]! }),
    );
    const latest = [...deltas.flat(), ...rows.slice(1000)];
    const resyncing = await timed(() =>
      resourceCache.applySync({ ...batch, updated: latest, fullSnapshot: true }),
    );

    return [
      atMost(named('search, 95 of 100 within'), percentile(searching, 0.95), 'ms', searchGoal),
      atMost(
        named('search for one letter, a common word or nothing, 95 of 100 within'),
        percentile(broad, 0.95),
        'ms',
        8,
      ),
      atMost(named('look-up by key, 95 of 100 within'), percentile(lookingUp, 0.95), 'ms', 0.1),
      atMost(named('first full snapshot'), filling, 'ms', 1500),
      noted(named('until all of it can be searched'), filling + indexing, 'ms'),
      atMost(named('full snapshot without news'), resyncing, 'ms', 1500),
      atMost(named('100 snippets changed, slowest of 10'), Math.max(...changing), 'ms', 100),
      atMost(named('opening the file, slowest of 20'), Math.max(...opening), 'ms', 30),
    ];
  } finally {
    resourceCache.close();
    removeFolder(folder);
  }
};

export const bench = async () => [...(await measure(5_000, 10)), ...(await measure(50_000, 100))];
