import { writeFileSync } from 'node:fs';
import { pause } from '#shared/pause.ts';
import type { Action } from './action.ts';
import { KINDS } from './actions/kinds.ts';
import { copiedThings } from './copies.ts';
import { createJudge } from './judge.ts';
import type { Report } from './report.ts';
import type { Desk } from './startDesk.ts';

interface Plan {
  kind: string;
  action: Action;
}

const RECENT_MS = 20_000;

/** Somebody at a desk, who copies things, does one action after the other, and reports what went wrong. */
export const seatPerson = (desk: Desk, report: Report, name = () => '') => {
  const { dice } = desk;
  const judge = createJudge(desk);
  const copies = copiedThings(desk.other, dice);
  const events: { at: number; what: string }[] = [];
  const note = (what: string) => void events.push({ at: Date.now(), what });
  let isChecked = false;

  const addFault = async (number: number, what: string) => {
    const picture = report.pictureOf(number);
    await desk.display.screenshot(picture);
    const log = picture.replace('.png', '.log');
    writeFileSync(log, desk.program.log());
    const recent = events
      .filter(({ at }) => at > Date.now() - RECENT_MS)
      .map(({ at, what }) => `    ${((Date.now() - at) / 1000).toFixed(1)} s before: ${what}`);
    report.addFault(
      [
        `${number}: ${name()}${what}`,
        ...recent,
        `    the screen: ${picture}, the program's log: ${log}`,
      ].join('\n'),
    );
  };

  const checkClipboard = async (number: number) => {
    isChecked = true;
    report.clipboards.of += 1;
    const fault = await copies.lost();
    if (!fault) return;
    report.clipboards.lost += 1;
    await addFault(number, `CLIPBOARD LOST: ${fault}`);
  };

  return {
    note,
    addFault,
    checkClipboard,

    /** Throws all the dice, so that people who then act at the same time don't take each other's. */
    async plan(number: number, kindOf: () => string): Promise<Plan> {
      if (dice.chance(0.4)) {
        if (!isChecked || dice.chance(0.5)) await checkClipboard(number);
        note(`${await copies.copy()} was copied`);
      }
      const kind = kindOf();
      return { kind, action: KINDS[desk.activation()][kind]!(desk) };
    },

    async act(number: number, { kind, action }: Plan, change?: (() => Promise<string>) | null) {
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
      report.count(kind);
      if (!fault) return;
      await addFault(number, `${kind}: ${[failure, fault].filter(Boolean).join('\n    ')}`);
      // A window that stays would spoil what follows.
      await desk.press('Escape');
    },
  };
};
