import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { pause } from '#shared/pause.ts';
import { memoryTogether, nameOf, processTree } from '../../bench/processes.ts';
import { KINDS, MOST_FREQUENT } from './actions/kinds.ts';
import { copiedThings } from './copies.ts';
import { throwDice } from './dice.ts';
import { createJudge } from './judge.ts';
import { keepCoresBusy } from './keepCoresBusy.ts';
import { startDesk } from './startDesk.ts';

const { values } = parseArgs({
  options: {
    count: { type: 'string', default: '1000' },
    seed: { type: 'string', default: '1' },
    only: { type: 'string' },
    busy: { type: 'boolean', default: false },
  },
});
const [count, seed] = [Number(values.count), Number(values.seed)];
/** The pages clear up when they please. */
const REST_LOOKS = 20;
const LOOK_EVERY_MS = 2000;
const MOST_GROWTH = 1.1;
/** Each activation mode has its turn this often. */
const ACTIVATION_CHANGES = 4;

const dice = throwDice(seed);
const desk = await startDesk(dice);
const rest = values.busy ? keepCoresBusy() : () => {};
const { program, other, library } = desk;
const judge = createJudge(desk);
const copies = copiedThings(other, dice);

const began = Date.now();
const done = new Map<string, number>();
const faults: string[] = [];
const lost = { copies: 0, of: 0 };
const events: { at: number; what: string }[] = [];
const note = (what: string) => events.push({ at: Date.now(), what });

const addFault = async (number: number, what: string) => {
  const picture = join(tmpdir(), `soak-${seed}-${number}.png`);
  await desk.display.screenshot(picture);
  const recent = events
    .filter(({ at }) => at > Date.now() - 20_000)
    .map(({ at, what }) => `    ${((Date.now() - at) / 1000).toFixed(1)} s before: ${what}`);
  faults.push([`${number}: ${what}`, ...recent, `    the screen: ${picture}`].join('\n'));
  console.log(faults.at(-1));
};

const checkClipboard = async (number: number) => {
  lost.of += 1;
  const fault = await copies.lost();
  if (!fault) return;
  lost.copies += 1;
  await addFault(number, `CLIPBOARD LOST: ${fault}`);
};

const kindOf = (): string => {
  const mode = desk.activation();
  if (values.only && values.only in KINDS[mode]) return values.only;
  return dice.chance(0.5) ? MOST_FREQUENT[mode] : dice.pick(Object.keys(KINDS[mode]));
};

/** The least of several looks, and what each kind of process holds of it. */
const memoryAtRest = async () => {
  let least = { together: Number.POSITIVE_INFINITY, parts: '' };
  for (let looks = 0; looks < REST_LOOKS; looks += 1) {
    await pause(LOOK_EVERY_MS);
    const processes = processTree(program.pid);
    const together = memoryTogether(processes);
    if (together > least.together) continue;
    const parts = [...Map.groupBy(processes, nameOf)].map(
      ([name, some]) => `${name} ${some.reduce((sum, { own }) => sum + own, 0).toFixed(0)}`,
    );
    least = { together, parts: parts.join(', ') };
  }
  return least;
};

const act = async (number: number) => {
  library.beginTurn();
  if (dice.chance(0.4)) {
    if (lost.of === 0 || dice.chance(0.5)) await checkClipboard(number);
    note(`${await copies.copy()} was copied`);
  }
  const kind = kindOf();
  const action = KINDS[desk.activation()][kind]!(desk);
  const change = dice.chance(0.3) ? library.change() : null;
  await pause(Math.max(0, (action.readyAt ?? 0) - Date.now()));

  const strayed = await judge.begin(action.place);
  if (strayed) await addFault(number, strayed);
  const changing = change?.().then(note);
  note(`${action.what}, in the ${action.place}`);
  const failure = await action.run().then(
    () => null,
    (error: Error) => error.message,
  );
  const fault = (await judge.end(action)) ?? failure;
  await changing;
  done.set(kind, (done.get(kind) ?? 0) + 1);
  if (fault) {
    await addFault(number, `${kind}: ${[failure, fault].filter(Boolean).join('\n    ')}`);
    // A window that stays would spoil what follows.
    await desk.press('Escape');
  }
};

/** The program starts it again each time. */
const serviceEnds = new Map<number, NodeJS.Signals>([
  [Math.ceil(count / 3), 'SIGTERM'],
  [Math.ceil((count * 2) / 3), 'SIGKILL'],
]);
const memoryBefore = await memoryAtRest();
const changeEvery = Math.ceil(count / ACTIVATION_CHANGES);
for (let number = 1; number <= count; number += 1) {
  if (number % changeEvery === 0) {
    // A setting can't be saved while the service is away.
    await pause(Math.max(0, desk.serviceReadyAt() - Date.now()));
    note(await desk.changeActivation());
  }
  const signal = serviceEnds.get(number);
  if (signal) {
    note(`the service ended by ${signal}`);
    desk.endService(signal);
  }
  await act(number);
  if (number % 25 === 0) {
    const seconds = Math.round((Date.now() - began) / 1000);
    console.log(`${number} of ${count}, ${faults.length} faults, ${seconds} s`);
  }
}
await checkClipboard(count);
rest();
// Only now: the tests leave some 8 MB in the program's pages each time they attach.
await program.detach();
const memoryAfter = await memoryAtRest();
const memory = `memory ${memoryBefore.together.toFixed(0)} MB before, ${memoryAfter.together.toFixed(0)} MB after`;
console.log(`MB before: ${memoryBefore.parts}\nMB after:  ${memoryAfter.parts}`);
if (memoryAfter.together > memoryBefore.together * MOST_GROWTH) await addFault(count, memory);

await desk.stop();

for (const [kind, times] of done) console.log(`  ${times} × ${kind}`);
const how = `--count ${count} --seed ${seed}${values.busy ? ' --busy' : ''}`;
if (faults.length > 0) {
  const log = join(tmpdir(), `soak-${seed}.log`);
  writeFileSync(log, program.log());
  console.log(`The program's log: ${log}`);
  process.exitCode = 1;
}
console.log(
  `${faults.length === 0 ? 'PASSED' : 'FAILED'}: ${count} actions, ${faults.length} faults, ` +
    `${lost.copies} of ${lost.of} clipboards lost, ${memory}, ${Math.round((Date.now() - began) / 1000)} s (${how})`,
);
process.exit();
