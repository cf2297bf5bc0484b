import { type Client, snippet } from '#service/testing/client.ts';
import type { Dice } from './dice.ts';
import { untilAnswered } from './untilAnswered.ts';

/** How soon a change made on another computer must count, and how soon after the service was away. */
const FOLLOWS_WITHIN_MS = 2000;
const CATCHES_UP_WITHIN_MS = 12_000;

export interface Entry {
  id: number;
  trigger: string;
  /** What the snippet becomes in a field without formatting. */
  text: string;
  /** Until then the program may still type the entry as it was. */
  settledAt: number;
  /** The same as a number of turns, so that a repeated run picks the same entries at another speed. */
  settledTurn: number;
}

const WORDS =
  'thank you for your kind letter we will send the parts on monday Grüße Ωmega 日本語 🎉 – “so”'.split(' ');

export type Library = Awaited<ReturnType<typeof openLibrary>>;

/** The account's or a team's snippets as another computer writes them, while the program under test follows. */
export const openLibrary = async (client: Client, dice: Dice, teamId: number | null = null) => {
  const entries: Entry[] = [];
  const taken = new Set<string>();
  /** Entries in use in this turn: who changes one meanwhile can't say which text is right. */
  const inUse = new Set<Entry>();
  let turn = 0;
  let restartedAt = -Infinity;
  let restartedTurn = -Infinity;

  const newKey = (): string => {
    const key = Array.from({ length: dice.from(2, 5) }, () => dice.pick([...'abcdefghijklmnop'])).join('');
    if (taken.has(key)) return newKey();
    taken.add(key);
    return key;
  };

  const sentence = (words: number) => Array.from({ length: words }, () => dice.pick(WORDS)).join(' ');
  const content = () =>
    dice.pick([
      () => {
        const text = sentence(dice.from(1, 30));
        return { type: 'text', value: text, text };
      },
      () => {
        const [first, second] = [sentence(3), sentence(dice.from(2, 200))];
        return {
          type: 'text',
          value: `<p>${first} <strong>${second}</strong></p>`,
          text: `${first} ${second}`,
        };
      },
      () => {
        const text = `if (${sentence(2)}) {\n\t<b>${sentence(4)}</b>\n}`;
        return { type: 'code', value: text, text };
      },
      () => {
        const text = `grep -r "${sentence(2)}" . | sort`;
        return { type: 'terminal', value: text, text };
      },
    ])();

  const settle = (entry: Entry) => {
    const catchingUp = turn - restartedTurn < 8;
    entry.settledTurn = turn + (catchingUp ? 8 : 2);
    entry.settledAt = Math.max(
      Date.now() + FOLLOWS_WITHIN_MS,
      catchingUp ? restartedAt + CATCHES_UP_WITHIN_MS : 0,
    );
  };

  const create = () => {
    const key = newKey();
    const { text, ...fields } = content();
    const entry: Entry = { id: 0, trigger: `;${key}`, text, settledAt: Infinity, settledTurn: turn + 2 };
    entries.push(entry);
    return async () => {
      entry.id = (
        await untilAnswered(client, () =>
          client.post('/secured/resources', snippet(key, { ...fields, teamId })),
        )
      ).id;
      settle(entry);
      return `${entry.trigger} was created`;
    };
  };
  const replace = (entry: Entry, key: string, what: string) => {
    const { text, ...fields } = content();
    Object.assign(entry, { trigger: `;${key}`, text, settledAt: Infinity, settledTurn: turn + 2 });
    return async () => {
      await untilAnswered(client, () => client.put(`/secured/resources/${entry.id}`, snippet(key, fields)));
      settle(entry);
      return `${entry.trigger} ${what}`;
    };
  };
  const remove = (entry: Entry) => {
    entries.splice(entries.indexOf(entry), 1);
    return async () => {
      await untilAnswered(client, () => client.delete(`/secured/resources/${entry.id}`));
      return `${entry.trigger} was deleted`;
    };
  };

  const settled = (seenTurn = turn) => entries.filter(({ settledTurn }) => settledTurn <= seenTurn);

  const { data: starters } = await client.get('/secured/resources?pageSize=100');
  for (const { key } of starters as { key: string }[]) taken.add(key);
  for (let count = 0; count < 200; count += 1) await create()();
  for (const entry of entries) entry.settledTurn = 0;

  return {
    size: () => entries.length,
    triggers: () => entries.map(({ trigger }) => trigger),
    turn: () => turn,
    beginTurn() {
      turn += 1;
      inUse.clear();
    },
    /** A snippet that the program must know by now, as soon as it must; one that was cut off, as of that turn. */
    pick(seenTurn = turn, chance = dice) {
      const entry = chance.pick(settled(seenTurn));
      inUse.add(entry);
      return entry;
    },
    /** Decides on a change; the answer carries it out and says what it was. */
    change(): () => Promise<string> {
      const entry = dice.pick(settled().filter((it) => !inUse.has(it)));
      return dice.pick([
        create,
        create,
        () => replace(entry, entry.trigger.slice(1), 'got another text'),
        () => replace(entry, entry.trigger.slice(1), 'got another text'),
        () => replace(entry, newKey(), 'got this trigger'),
        () => remove(entry),
      ])();
    },
    noteRestart() {
      restartedAt = Date.now();
      restartedTurn = turn;
    },
  };
};
