import { parseArgs } from 'node:util';
import { Client } from '#service/testing/client.ts';
import { startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
import { PASSWORD, startTestService } from '#service/testing/startTestService.ts';
import { freeze } from '../harness/freeze.ts';
import { startShakyServer } from '../harness/shakyServer.ts';
import { compareRests, lookAtRest, type Rest, WARMED_UP } from './atRest.ts';
import { seatColleague } from './colleague.ts';
import { throwDice } from './dice.ts';
import { type Library, openLibrary } from './library.ts';
import { createReport } from './report.ts';
import { startDesk } from './startDesk.ts';
import { openSupport } from './support.ts';
import { untilAnswered } from './untilAnswered.ts';

const { values } = parseArgs({
  options: {
    company: { type: 'boolean' },
    count: { type: 'string', default: '1000' },
    seed: { type: 'string', default: '1' },
  },
});
const [count, seed] = [Number(values.count), Number(values.seed)];
/** Runs out while a computer sleeps or has no network. */
const TOKEN_SECONDS = 120;
const ADMIN = 'root@example.org';

const dice = throwDice(seed);
const [model, recogniser, line] = await Promise.all([
  startModelEndpoint((text) => text),
  startSpeechEndpoint(() => ''),
  startShakyServer(),
]);
const service = await startTestService({
  origins: ['file://', 'null'],
  publicUrl: line.url,
  outside: { ...model.outside, ...recogniser.outside },
  accessTokenSeconds: TOKEN_SECONDS,
  accounts: [{ email: ADMIN, password: PASSWORD, fullName: 'Root', roles: ['ROLE_USER', 'ROLE_ADMIN'] }],
});
line.leadTo(service.port);

let leader: Client;
let teamId = 0;
let library: Library;
const found = async (client: Client) => {
  leader = client;
  teamId = (await client.post('/secured/teams', { name: 'Support' })).data.id;
  library = await openLibrary(client, dice, teamId);
  return library;
};
const join = async (client: Client) => {
  await untilAnswered(leader, () => leader.post('/secured/team-users', { email: client.email, teamId }));
  const [{ id }] = (await client.get('/secured/invitations?status=PENDING')).data;
  await untilAnswered(client, () => client.post(`/secured/accept-invitation/${id}`, { status: 'ACCEPTED' }));
  return library;
};

/** The service's address past the line that breaks. */
const url = service.pagesUrl.replace(line.url, `http://127.0.0.1:${service.port}`);
const signIn = (email: string) => new Client(url).signIn(email, PASSWORD);
const shared = { model, recogniser, url, join };
// One after the other: a start is the hardest work of all.
const desks = [
  await startDesk(throwDice(seed + 1), 'Ada Lovelace', { ...shared, join: found }),
  await startDesk(throwDice(seed + 2), 'Grace Hopper', shared),
  await startDesk(throwDice(seed + 3), 'Mary Shelley', { ...shared, url: service.pagesUrl }),
] as const;
const report = createReport(seed);
console.log('Three people sit at their desks');
const [ada, grace, mary] = desks.map((desk, at) =>
  seatColleague(desk, report, ['Ada', 'Grace', 'Mary'][at]!, library),
) as [Colleague, Colleague, Colleague];
type Colleague = ReturnType<typeof seatColleague>;
const people = [ada, grace, mary];
const admin = await signIn(ADMIN);
const support = openSupport(await Promise.all(desks.map(({ client }) => signIn(client.email))), admin, dice);

const putToSleep = async () => {
  await grace.hasCaughtUp();
  grace.leave(
    { what: 'computer asleep', isAsleep: true, end: freeze(desks[1].program.pid) },
    dice.from(1, 3),
  );
};
const cutLine = async () => {
  await mary.hasCaughtUp();
  const reach = dice.pick(['refused', 'hanging'] as const);
  await line.be(reach);
  mary.leave({ what: `network ${reach}`, isAsleep: false, end: () => line.be('reachable') }, dice.from(1, 4));
};

/** The same screen each time. */
const rest = async ({ program, press }: (typeof desks)[number]) => {
  const dashboard = await program.page('dashboard');
  await dashboard.evaluate(() => {
    location.hash = '#/manage-resources';
  });
  await program.detach();
  // The program clears up once its user rests, and nobody watches any longer.
  await press('Shift');
  return lookAtRest(program);
};
let restsBefore: Rest[] = [];

let [number, told] = [0, 0];
while (number < count) {
  if (restsBefore.length === 0 && number >= count * WARMED_UP) {
    for (const person of people) await person.comeBack();
    restsBefore = await Promise.all(desks.map(rest));
  }
  library!.beginTurn();
  for (const person of people) await person.comeBackInTime();
  if (!grace.isAway() && dice.chance(0.2)) await putToSleep();
  if (!mary.isAway() && dice.chance(0.3)) await cutLine();
  const awake = people.filter((person) => !person.isAsleep());
  if (dice.chance(0.2)) await dice.pick(awake).changeLanguage();

  const plans: (() => Promise<void>)[] = [];
  let isAsked = false;
  for (const { plan, asks, person } of awake.slice(0, count - number)) {
    number += 1;
    const own = number;
    const next = await plan(own, !isAsked);
    isAsked ||= asks(next.kind);
    plans.push(() => person.act(own, next));
  }
  const change = dice.chance(0.6) ? library!.change() : null;
  const step = dice.chance(0.4) ? support.step() : null;
  const workElsewhere = async () => {
    const changed = await change?.();
    if (changed) for (const { person } of people) person.note(changed);
    if (step) report.count(await step());
  };
  await Promise.all([...plans.map((act) => act()), workElsewhere()]);
  if (number >= told + 25) {
    told = number;
    report.tellProgress(number, count);
  }
}

const teamLists: string[][] = [];
for (const person of people) {
  await person.comeBack();
  await person.person.checkClipboard(count);
}
for (const person of people) teamLists.push(await person.compareLists(count));
const inLibrary = library!.triggers().length;
const agree = teamLists.every((list) => list.length === inLibrary && String(list) === String(teamLists[0]));
const lists = `the team's lists have ${teamLists.map((list) => list.length).join(', ')} snippets of ${inLibrary}`;
if (!agree) report.addFault(`${count}: ${lists}, and are not the same`);
for (const [at, { client }] of desks.entries()) {
  const title = support.openTicketOf(client.email);
  if (title) await people[at]!.findTicket(count, title);
}
for (const fault of await support.faults()) report.addFault(`${count}: ${fault}`);

const lookAgain = async (desk: (typeof desks)[number], at: number) => {
  const { figure, fault } = compareRests(restsBefore[at]!, await rest(desk));
  if (fault) report.addFault(`${count}: ${people[at]!.name}: ${fault}`);
  return `${people[at]!.name} ${figure}`;
};
const rests = await Promise.all(desks.map(lookAgain));

for (const desk of desks) await desk.stop();
await Promise.all([service.stop(), line.stop(), model.stop(), recogniser.stop()]);
report.end(
  desks.map(({ program }) => program),
  count,
  [lists, ...rests],
  ' --company',
);
