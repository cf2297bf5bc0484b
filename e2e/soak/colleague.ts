import { APP_LOCALES } from '#shared/languages.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { KINDS, MOST_FREQUENT } from './actions/kinds.ts';
import type { Library } from './library.ts';
import { seatPerson } from './person.ts';
import type { Report } from './report.ts';
import type { Desk } from './startDesk.ts';
import { untilAnswered } from './untilAnswered.ts';

/** After an absence, until the program knows what the others have done meanwhile. */
const CATCHES_UP_MS = 15_000;
const AGREES_WITHIN_MS = 30_000;
/** These ask the service, which hears one voice and one text at a time here. */
const ASKING = ['aiCommand', 'dictation'];

export interface Absence {
  what: string;
  /** Nobody sits at a computer that sleeps; one without a network is used like any other. */
  isAsleep: boolean;
  end(): unknown;
}

interface Row {
  id: number;
  key: string;
  prefix: string | null;
  name: string;
  value: string;
  teamId: number | null;
}

const listOf = (rows: Row[], isIn: (row: Row) => boolean) =>
  rows
    .filter(isIn)
    .map(({ id, prefix, key, name, value }) => `${id} ${prefix ?? ''}${key} "${name}" ${value}`)
    .sort();

/** One of several people with a library in common, whose computer may lose touch with the others for a while. */
export const seatColleague = (desk: Desk, report: Report, name: string, library: Library) => {
  const { dice, program, client } = desk;
  let absence: (Absence & { since: number; until: number }) | null = null;
  let backAt = Number.NEGATIVE_INFINITY;
  let language = 'en';
  const readyAt = () => backAt + CATCHES_UP_MS;

  const pick = () => {
    const entry = library.pick(absence?.since, dice);
    return { ...entry, settledAt: Math.max(entry.settledAt, readyAt()) };
  };
  const person = seatPerson(
    { ...desk, serviceReadyAt: readyAt, library: { ...library, pick } },
    report,
    () => `${[name, language, absence?.what].filter(Boolean).join(', ')}: `,
  );

  const comeBack = async () => {
    if (!absence) return;
    await absence.end();
    person.note(`${absence.what} no longer`);
    absence = null;
    backAt = Date.now();
  };

  return {
    name,
    person,
    isAway: () => absence !== null,
    isAsleep: () => absence?.isAsleep === true,
    leave(next: Absence, turns: number) {
      absence = { ...next, since: library.turn(), until: library.turn() + turns };
      person.note(next.what);
      report.count(next.what);
    },
    comeBack,
    /** Whoever leaves before that would miss what was done in the last absence. */
    hasCaughtUp: () => pause(Math.max(0, readyAt() - Date.now())),
    async comeBackInTime() {
      if (absence && absence.until <= library.turn()) await comeBack();
    },

    /** Only one person at a time may ask the service. */
    plan(number: number, mayAsk: boolean) {
      const kinds = Object.keys(KINDS.inline).filter(
        (kind) => (mayAsk && !absence) || !ASKING.includes(kind),
      );
      return person.plan(number, () => (dice.chance(0.5) ? MOST_FREQUENT.inline : dice.pick(kinds)));
    },
    asks: (kind: string) => ASKING.includes(kind),

    /** As the choice in the settings does. */
    async changeLanguage() {
      language = dice.pick(APP_LOCALES.filter(({ code }) => code !== language)).code;
      const dashboard = await program.page('dashboard');
      await dashboard.evaluate((code) => window.tandrivel!.api.send('broadcastLocaleChange', code), language);
      person.note(`the language became ${language}`);
      report.count('language changed');
    },

    /** On the screen, in whatever language. */
    async findTicket(number: number, title: string) {
      const dashboard = await program.page('dashboard');
      await dashboard.evaluate(() => {
        location.hash = '#/customer-support';
      });
      const row = dashboard.getByText(title, { exact: true }).first();
      await row
        .waitFor({ state: 'attached' })
        .catch(() => person.addFault(number, `"${title}" is not among the tickets`));
    },

    /** Compares what the program holds with what the service has for this person; answers the team's list. */
    async compareLists(number: number): Promise<string[]> {
      const all = await untilAnswered(client, () => client.get('/secured/resources/sync'));
      const wanted = listOf(all.updated, () => true);
      const page = await program.page('dashboard');
      let rows: Row[] = [];
      let wrong: string[] = [];
      const agrees = async () => {
        rows = await page.evaluate(
          () => window.tandrivel!.api.invoke('getAllCachedResources') as Promise<never>,
        );
        const found = listOf(rows, () => true);
        wrong = [
          ...wanted.filter((line) => !found.includes(line)),
          ...found.filter((line) => !wanted.includes(line)),
        ];
        return wrong.length === 0;
      };
      if (!(await waitUntil(agrees, 500, AGREES_WITHIN_MS)))
        await person.addFault(number, `${wrong.length} lines differ in the library, such as ${wrong[0]}`);
      const spoken = await page.evaluate(() => document.documentElement.lang);
      if (spoken !== language) await person.addFault(number, `the language is ${spoken}, not ${language}`);
      return listOf(rows, ({ teamId }) => teamId !== null);
    },
  };
};
