// How often the suggestions come up while somebody writes what no snippet says, and whether they come when wanted.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { mock } from 'node:test';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { snippet } from '#main/matcher/matcherRig.fake.ts';
import { suggestionsRig } from '#main/suggest/suggestionsRig.fake.ts';
import { atMost, type Bench, noted } from './figure.ts';
import { steadyRandom } from './snippets.ts';

const TEXT = readFileSync(join(import.meta.dirname, 'texts', 'ordinary.txt'), 'utf8').replace(/\s+/g, ' ');
/** One name, abbreviation and text a line; each comes in ten variations, as in the library of a busy office. */
const LIBRARY = readFileSync(join(import.meta.dirname, 'texts', 'office.txt'), 'utf8')
  .trim()
  .split('\n');
const PLACES = ['', 'ber', 'par', 'rom', 'osl', 'wie', 'mad', 'lis', 'pra', 'dub'];

const library = LIBRARY.flatMap((line, at) => {
  const [name = '', key = '', value = ''] = line.split(' | ');
  return PLACES.map((place, variation) =>
    snippet(`;${key}${place}`, {
      id: at * PLACES.length + variation + 1,
      name: place ? `${name}, ${place}` : name,
      value: `${value} ${place}`.trim(),
    }),
  );
});

const HESITATES_EVERY = 40;

export const bench: Bench = async () => {
  mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'], now: 1_000_000 });
  const rig = suggestionsRig(library);
  const pass = async (ms: number) => {
    for (let left = ms; left > 0; left -= 10) mock.timers.tick(Math.min(10, left));
    await nextTurn();
  };
  await pass(2000);

  const random = steadyRandom(7);
  const rhythm = () => 90 + 170 * random();
  let popups = 0;
  let words = 0;
  let wasSeen = false;
  for (const char of TEXT) {
    rig.rig.type(char);
    if (char === ' ') words += 1;
    const hesitates = char !== ' ' && random() < 1 / (HESITATES_EVERY * 5);
    await pass(hesitates ? 900 : rhythm());
    const isSeen = rig.seen() !== null;
    if (isSeen && !wasSeen) popups += 1;
    wasSeen = isSeen;
  }

  let lost = 0;
  for (const { prefix, key, id } of library) {
    if (Number(id) % PLACES.length !== 1) continue;
    for (const wanted of [`${prefix}${key}`, key]) {
      rig.rig.type(' ');
      await pass(100);
      for (const char of wanted.slice(0, -1)) {
        rig.rig.type(char);
        await pass(120);
      }
      await pass(400);
      if (wanted.length > 3 && !rig.seen()) lost += 1;
      rig.rig.type('~');
      await pass(100);
    }
  }
  rig.close();
  mock.timers.reset();
  return [
    noted('words written', words, 'words'),
    atMost('popups that nobody wants', (popups / words) * 30, 'in 30 words', 1),
    atMost('abbreviations without a popup', lost, 'of 100', 0),
  ];
};
