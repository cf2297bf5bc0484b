import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { waitUntil } from '#shared/waitUntil.ts';
import { typeText } from '../harness/typist.ts';
import { copiedThings } from './copies.ts';
import { throwDice } from './dice.ts';
import { expectedText, judge, type Piece } from './judge.ts';
import { keepCoresBusy } from './keepCoresBusy.ts';
import { startDesk } from './startDesk.ts';

const { values } = parseArgs({
  options: {
    count: { type: 'string', default: '1000' },
    seed: { type: 'string', default: '1' },
    busy: { type: 'boolean', default: false },
  },
});
const [count, seed] = [Number(values.count), Number(values.seed)];

const ARRIVES_WITHIN_MS = 5000;

const dice = throwDice(seed);
const desk = await startDesk(dice);
const rest = values.busy ? keepCoresBusy() : () => {};
const { display, program, applications, other, library } = desk;
const { editor } = applications;

const counts = { exact: 0, wrong: 0, missing: 0, copies: 0, lost: 0 };
const faults: string[] = [];
const copies = copiedThings(other, dice);
const events: { at: number; what: string }[] = [];
const note = (what: string) => events.push({ at: Date.now(), what });
const expansions = () => counts.exact + counts.wrong + counts.missing;

const addFault = (what: string) => {
  const recent = events
    .filter(({ at }) => at > Date.now() - 10_000)
    .map(({ at, what }) => `    ${((Date.now() - at) / 1000).toFixed(1)} s before: ${what}`);
  const again = `    again: npm run soak -- --seed ${seed} --count ${count}${values.busy ? ' --busy' : ''} (expansion ${expansions()})`;
  faults.push([what, ...recent, again].join('\n'));
  console.log(faults.at(-1));
};

const checkClipboard = async () => {
  counts.copies += 1;
  const lost = await copies.lost();
  if (!lost) return;
  counts.lost += 1;
  addFault(`CLIPBOARD LOST: ${lost}`);
};

/** What to type, and when the program must know all of it. */
const plan = () => {
  const pieces: Piece[] = [];
  let ready = 0;
  const triggers = Math.min(dice.from(1, 4), count - expansions());
  for (let index = 0; index < triggers; index += 1) {
    if (dice.chance(0.5)) {
      const words = dice.pick(['dear ada, ', 'see ', 'a few words more ', 'x ']);
      pieces.push({ typed: words, text: words });
    }
    const { trigger, text, settledAt } = library.pick();
    pieces.push({ typed: trigger, text });
    ready = Math.max(ready, settledAt);
    if (index < triggers - 1 || dice.chance(0.5)) pieces.push({ typed: ' ', text: ' ' });
  }
  return { pieces, ready };
};

const turn = async () => {
  library.beginTurn();
  if (dice.chance(0.4)) {
    if (counts.copies === 0 || dice.chance(0.5)) await checkClipboard();
    note(`${await copies.copy()} was copied`);
  }
  const { pieces, ready } = plan();
  const change = dice.chance(0.3) ? library.change() : null;
  const [name, target] = dice.pick(Object.entries(applications));
  const wordsAMinute = dice.from(80, 200);

  await new Promise((resolve) => setTimeout(resolve, Math.max(0, ready - Date.now())));
  await target.focus();
  const changing = change?.().then(note);
  const typed = pieces.map((piece) => piece.typed).join('');
  note(`${JSON.stringify(typed)} was typed into the ${name} at ${wordsAMinute} words a minute`);
  await typeText(display, typed, wordsAMinute);
  const expected = expectedText(pieces);
  let found = '';
  // The editor is read by saving its text, which must not happen in the midst of an expansion.
  if (target === editor) await new Promise((resolve) => setTimeout(resolve, 700));
  await waitUntil(
    async () => {
      found = await target.text();
      // The editor ends its last line by itself.
      if (target === editor && found.endsWith('\n')) found = found.slice(0, -1);
      return found === expected;
    },
    50,
    ARRIVES_WITHIN_MS,
  );
  await changing;

  const verdicts = judge(pieces, found);
  for (const verdict of verdicts) counts[verdict] += 1;
  if (verdicts.some((verdict) => verdict !== 'exact')) {
    addFault(
      `${verdicts.join(', ')}, in the ${name}\n` +
        `    expected ${JSON.stringify(expected)}\n    found    ${JSON.stringify(found)}`,
    );
  }
};

const began = Date.now();
/** The program starts it again each time. */
const serviceEnds: [at: number, signal: NodeJS.Signals][] = [
  [count / 3, 'SIGTERM'],
  [(count * 2) / 3, 'SIGKILL'],
];
for (let shown = 0; expansions() < count; ) {
  if (serviceEnds[0] && expansions() >= serviceEnds[0][0]) {
    const [, signal] = serviceEnds.shift()!;
    note(`the service ended by ${signal}`);
    desk.endService(signal);
  }
  await turn();
  if (expansions() - shown >= 50) {
    shown = expansions();
    console.log(
      `${shown} of ${count}, ${faults.length} faults, ${Math.round((Date.now() - began) / 1000)} s`,
    );
  }
}
await checkClipboard();

rest();
await desk.stop();

console.log(`
${expansions()} expansions, seed ${seed}, ${Math.round((Date.now() - began) / 1000)} s
  ${counts.exact} exact
  ${counts.wrong} wrong
  ${counts.missing} missing
  ${counts.lost} of ${counts.copies} clipboards lost`);
if (faults.length > 0) {
  const log = join(tmpdir(), `soak-${seed}.log`);
  writeFileSync(log, program.log());
  console.log(`The program's log: ${log}`);
  process.exitCode = 1;
}
process.exit();
