import { parseArgs } from 'node:util';
import { pause } from '#shared/pause.ts';
import { KINDS, MOST_FREQUENT } from './actions/kinds.ts';
import { compareRests, lookAtRest, type Rest, WARMED_UP } from './atRest.ts';
import { throwDice } from './dice.ts';
import { keepCoresBusy } from './keepCoresBusy.ts';
import { seatPerson } from './person.ts';
import { createReport } from './report.ts';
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
/** Each activation mode has its turn this often. */
const ACTIVATION_CHANGES = 4;

const dice = throwDice(seed);
const desk = await startDesk(dice);
const rest = values.busy ? keepCoresBusy() : () => {};
const { program, library } = desk;
const report = createReport(seed);
const person = seatPerson(desk, report);

const kindOf = (): string => {
  const mode = desk.activation();
  if (values.only && values.only in KINDS[mode]) return values.only;
  return dice.chance(0.5) ? MOST_FREQUENT[mode] : dice.pick(Object.keys(KINDS[mode]));
};

/** The program starts it again each time. */
const serviceEnds = new Map<number, NodeJS.Signals>([
  [Math.ceil(count / 3), 'SIGTERM'],
  [Math.ceil((count * 2) / 3), 'SIGKILL'],
]);
// The tests leave some 8 MB in the program's pages each time they attach.
const lookNow = async () => {
  await program.detach();
  return lookAtRest(program);
};
let before!: Rest;
const changeEvery = Math.ceil(count / ACTIVATION_CHANGES);
for (let number = 1; number <= count; number += 1) {
  if (number === Math.ceil(count * WARMED_UP)) before = await lookNow();
  if (number % changeEvery === 0) {
    // A setting can't be saved while the service is away.
    await pause(Math.max(0, desk.serviceReadyAt() - Date.now()));
    person.note(await desk.changeActivation());
  }
  const signal = serviceEnds.get(number);
  if (signal) {
    person.note(`the service ended by ${signal}`);
    desk.endService(signal);
  }
  library.beginTurn();
  const plan = await person.plan(number, kindOf);
  await person.act(number, plan, dice.chance(0.3) ? library.change() : null);
  if (number % 25 === 0) report.tellProgress(number, count);
}
await person.checkClipboard(count);
rest();
const after = await lookNow();
const { figure, fault } = compareRests(before, after);
console.log(`MB before: ${before.parts}\nMB after:  ${after.parts}`);
if (fault) await person.addFault(count, fault);

await desk.stop();

report.end([program], count, [figure], values.busy ? ' --busy' : '');
