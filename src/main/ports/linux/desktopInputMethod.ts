import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type InputMethod, type InputMethodListener, isComposer } from '../inputMethod.ts';
import {
  type DbusCall,
  type DbusClient,
  type DbusMessage,
  openDbus,
  overhearDbus,
  sessionBusAddress,
} from './dbusClient.ts';
import {
  FCITX_ENGINE_RULES,
  FCITX_RULES,
  IBUS_ENGINE_RULES,
  IBUS_RULES,
  type InputMethodNews,
  type ReadTalk,
  readFcitx,
  readIbus,
} from './inputMethodTalk.ts';

const ANSWERS_WITHIN_MS = 500;
const BUS = 'org.freedesktop.DBus';

interface Framework {
  /** On the session's bus. */
  name: string;
  address(): string | null;
  engine: DbusCall;
  engineIn(answer: unknown[]): unknown;
  /** Tell of engines only. */
  engineRules: readonly string[];
  /** Tell of each key, too. */
  rules: readonly string[];
  talk(): ReadTalk;
}

const CONTROLLER = {
  destination: 'org.fcitx.Fcitx5',
  path: '/controller',
  interface: 'org.fcitx.Fcitx.Controller1',
};
const FCITX: Framework = {
  name: CONTROLLER.destination,
  address: sessionBusAddress,
  engine: { ...CONTROLLER, member: 'CurrentInputMethod' },
  engineIn: ([name]) => name,
  engineRules: FCITX_ENGINE_RULES,
  rules: FCITX_RULES,
  talk: readFcitx,
};

/** IBus has a bus of its own, and writes down for each display where that is. */
const ibusAddress = (): string | null => {
  const { IBUS_ADDRESS, XDG_CONFIG_HOME, HOME = '', DISPLAY = '', WAYLAND_DISPLAY } = process.env;
  if (IBUS_ADDRESS) return IBUS_ADDRESS;
  const folder = join(XDG_CONFIG_HOME || join(HOME, '.config'), 'ibus', 'bus');
  const display = /:(\d+)/.exec(DISPLAY)?.[1] ?? WAYLAND_DISPLAY;
  const file = existsSync(folder) && readdirSync(folder).find((name) => name.endsWith(`-unix-${display}`));
  return (file && /^IBUS_ADDRESS=(.+)$/m.exec(readFileSync(join(folder, file), 'utf8'))?.[1]) || null;
};
const IBUS: Framework = {
  name: 'org.freedesktop.IBus',
  address: ibusAddress,
  engine: {
    destination: 'org.freedesktop.IBus',
    path: '/org/freedesktop/IBus',
    interface: 'org.freedesktop.DBus.Properties',
    member: 'Get',
    signature: 'ss',
    body: ['org.freedesktop.IBus', 'GlobalEngine'],
  },
  // A property holds the engine's record, whose third value is the name.
  engineIn: ([property]) => JSON.parse(JSON.stringify(property))?.[1]?.[0]?.[1]?.[0]?.[2],
  engineRules: IBUS_ENGINE_RULES,
  rules: IBUS_RULES,
  talk: readIbus,
};

/** Answers how to end it. Nobody's keys are heard before an engine is in use that composes them. */
const follow = (framework: Framework, take: (news: InputMethodNews) => void): (() => void) => {
  const address = framework.address();
  const read = framework.talk();
  let isOver = false;
  let isHearingKeys = false;
  let close = () => {};

  const overhear = async (rules: readonly string[]) => {
    const before = close;
    const overheard = address && (await overhearDbus(address, rules, hear));
    before();
    if (!overheard) return;
    if (isOver) overheard.close();
    else close = overheard.close;
  };
  const tell = (news: InputMethodNews) => {
    if (isOver) return;
    take(news);
    if (isHearingKeys || !('engine' in news) || !isComposer(news.engine)) return;
    isHearingKeys = true;
    void overhear(framework.rules);
  };
  const hear = (message: DbusMessage) => {
    for (const news of read(message)) tell(news);
  };
  const begin = async () => {
    if (!address) return;
    await overhear(framework.engineRules);
    const bus = await openDbus(address);
    const answer = await bus?.call(framework.engine, ANSWERS_WITHIN_MS);
    bus?.close();
    const engine = answer && framework.engineIn(answer);
    if (typeof engine === 'string') tell({ engine });
  };
  begin().catch(() => {});

  return () => {
    isOver = true;
    close();
  };
};

/** Fcitx 5 or IBus, whichever the desktop runs. */
export const desktopInputMethod = (): InputMethod => {
  let listener: InputMethodListener | null = null;
  let engine: string | null = null;
  let isComposing = false;
  let session: DbusClient | null = null;
  let running: Framework | null = null;
  let end = () => {};

  const take = (news: InputMethodNews) => {
    if ('engine' in news) engine = news.engine;
    else if ('isComposing' in news) isComposing = news.isComposing;
    else if ('code' in news) listener?.key(news.code, news.isKept);
    else if ('committed' in news) {
      // That nothing is left to compose may be told a moment later.
      isComposing = false;
      listener?.committed(news.committed);
    } else listener?.handedOn();
  };

  const choose = async (isAnother = false) => {
    const call = { destination: BUS, path: '/org/freedesktop/DBus', interface: BUS, member: 'ListNames' };
    const [names] = (await session?.call(call, ANSWERS_WITHIN_MS)) ?? [];
    const found = [FCITX, IBUS].find(({ name }) => (names as string[] | undefined)?.includes(name)) ?? null;
    if (found === running && !isAnother) return;
    end();
    running = found;
    engine = null;
    isComposing = false;
    end = found ? follow(found, take) : () => {};
  };

  const begin = async () => {
    session = await openDbus(sessionBusAddress());
    for (const { name } of [FCITX, IBUS]) {
      const rule = `type='signal',sender='${BUS}',member='NameOwnerChanged',arg0='${name}'`;
      session?.listen(rule, ({ member, body }) => {
        if (member !== 'NameOwnerChanged') return;
        // Started anew it may have another bus.
        void choose(body?.[0] === running?.name);
      });
    }
    await choose();
  };
  begin().catch(() => {});

  return {
    engine: () => engine,
    isComposing: () => isComposing,
    async composesUnheard() {
      if (running !== FCITX || !session) return false;
      const current = await session.call(FCITX.engine, ANSWERS_WITHIN_MS);
      if (!isComposer(String(current?.[0] ?? ''))) return false;
      const [contexts] =
        (await session.call({ ...CONTROLLER, member: 'DebugInfo' }, ANSWERS_WITHIN_MS)) ?? [];
      return /\bfocus:1\b/.test(String(contexts));
    },
    listen(next) {
      listener = next;
    },
  };
};
