import type { SyncedRow } from '#shared/records.ts';

/** The same row of numbers between 0 and 1 in each run, so that figures can be compared. */
export const steadyRandom = (seed: number) => () => {
  seed = (seed + 0x6d2b79f5) | 0;
  let mixed = Math.imul(seed ^ (seed >>> 15), 1 | seed);
  mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
  return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
};

const SYLLABLES = 'ka ro min tel sa der vo li pen tu gra no ze fi mor ben cu ha wis jo'.split(' ');
const ENDINGS = ['', '', 's', 'n', 't', 'e'];

/** Texts in a made-up language whose words, as in a real one, are the more frequent the shorter they are. */
export const snippetWriter = (seed: number) => {
  const random = steadyRandom(seed);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  const vocabulary = new Set<string>();
  for (let syllables = 1; syllables <= 4; syllables += 1) {
    for (let tries = 0; tries < 40 * 8 ** (syllables - 1); tries += 1) {
      vocabulary.add(Array.from({ length: syllables }, () => pick(SYLLABLES)).join('') + pick(ENDINGS));
    }
  }
  const words = [...vocabulary];

  const text = (length: number): string => {
    let written = '';
    while (written.length < length) written += `${words[Math.floor(words.length ** random()) - 1]} `;
    return written.slice(0, length).trimEnd();
  };

  const snippet = (id: number): SyncedRow => ({
    id,
    key: `${pick(words)}${id.toString(36)}`,
    prefix: ';',
    name: text(20),
    value: text(400),
    type: 'text',
    user_id: 1,
    teamId: id % 3 ? null : 7,
    companyId: null,
    updatedAt: '2026-12-01T08:00:00.000Z',
    createdAt: '2026-12-01T08:00:00.000Z',
  });

  return { random, text, snippet };
};
