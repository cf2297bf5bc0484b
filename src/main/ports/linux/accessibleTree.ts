/** What Linux applications tell assistive technology about themselves: one question each, null without an answer. */
import type { ScreenRect } from '../foregroundWindow.ts';
import { type DbusClient, openDbus, sessionBusAddress } from './dbusClient.ts';

/** One accessible object: its application's connection and its path there. */
export interface AtspiNodeRef {
  dest: string;
  path: string;
}

export interface AccessibleState {
  focused: boolean;
  active: boolean;
  /** It stands on the screen, as far as its window does. */
  showing: boolean;
  /** A field of one line, which the Tab key leaves. */
  oneLine: boolean;
}

export interface AccessibleTree {
  /** False when there is no bus to ask on. */
  connect(): Promise<boolean>;
  /** The next question connects anew. */
  disconnect(): void;
  applications(): Promise<AtspiNodeRef[] | null>;
  /** Whoever asks for the children makes the application build each of them; their number costs nothing. */
  childCount(node: AtspiNodeRef): Promise<number | null>;
  children(node: AtspiNodeRef): Promise<AtspiNodeRef[] | null>;
  /** Below 0 for what its parent no longer holds, such as the page of a tab that isn't shown. */
  indexInParent(node: AtspiNodeRef): Promise<number | null>;
  /** In a text with other objects in it, the one that the caret stands at or in. */
  childAtCaret(node: AtspiNodeRef): Promise<AtspiNodeRef | null>;
  processOf(dest: string): Promise<number | null>;
  /** Some applications build their tree only once somebody asks. */
  wake(dest: string): Promise<void>;
  focusedObjects(within: AtspiNodeRef): Promise<AtspiNodeRef[] | null>;
  toolkitOf(dest: string): Promise<string | null>;
  state(node: AtspiNodeRef): Promise<AccessibleState | null>;
  role(node: AtspiNodeRef): Promise<string | null>;
  name(node: AtspiNodeRef): Promise<string | null>;
  caretOffset(node: AtspiNodeRef): Promise<number | null>;
  /** `end` -1: up to the end. */
  text(node: AtspiNodeRef, start: number, end: number): Promise<string | null>;
  characterBox(node: AtspiNodeRef, offset: number, from: 'screen' | 'window'): Promise<ScreenRect | null>;
  box(node: AtspiNodeRef): Promise<ScreenRect | null>;
  /** Of the application's active window. */
  windowBox(dest: string): Promise<ScreenRect | null>;
  switchOn(): Promise<boolean>;
  /** No question starts until the promise settles, or the time is over. */
  hold(until: Promise<unknown>, limitMs: number): void;
}

const CALL_MS = 350;
const MOST_FOCUSED = 8;
const ROOT = '/org/a11y/atspi/accessible/root';
const ACCESSIBLE = 'org.a11y.atspi.Accessible';
const HYPERTEXT = 'org.a11y.atspi.Hypertext';
const PROPERTIES = 'org.freedesktop.DBus.Properties';
/** Bits of the first word of a state. */
const ACTIVE = 1 << 1;
const FOCUSED = 1 << 12;
const SHOWING = 1 << 25;
const SINGLE_LINE = 1 << 26;
const MATCH_ALL = 1;
const PASSWORD_TEXT = 40;
export const GTK4_TEXT = 'text box';

const STATUS = { destination: 'org.a11y.Bus', path: '/org/a11y/bus' };

const nodesOf = (value: unknown): AtspiNodeRef[] =>
  (Array.isArray(value) ? value : [])
    .filter((pair) => Array.isArray(pair) && String(pair[1]).startsWith('/'))
    .map(([dest, path]) => ({ dest: String(dest), path: String(path) }));

/** A property comes as its type and its value. */
const propertyOf = (answer: unknown[] | null): unknown =>
  (answer?.[0] as [unknown, unknown[]] | undefined)?.[1]?.[0];

const rectOf = (numbers: unknown[] | null): ScreenRect | null => {
  const values = (numbers?.length === 1 && Array.isArray(numbers[0]) ? numbers[0] : (numbers ?? [])).map(
    Number,
  );
  const [x, y, width, height] = values;
  if (x === undefined || y === undefined || width === undefined || height === undefined) return null;
  return { x, y, width, height };
};

const numberOf = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null;
const textOf = (value: unknown): string | null => (typeof value === 'string' ? value : null);

export const linuxAccessibleTree = (): AccessibleTree => {
  let client: DbusClient | null = null;
  let connecting: Promise<boolean> | null = null;
  let held: Promise<void> | null = null;

  const onSessionBus = async (member: string, name: string, signature?: string, body?: unknown[]) => {
    const bus = await openDbus(sessionBusAddress());
    const answer = await bus?.call({ ...STATUS, interface: name, member, signature, body }, CALL_MS);
    bus?.close();
    return answer ?? null;
  };

  const open = async () => {
    const address = textOf((await onSessionBus('GetAddress', 'org.a11y.Bus'))?.[0]);
    client = address ? await openDbus(address) : null;
    return client !== null;
  };

  const ask = async (
    destination: string,
    path: string,
    name: string,
    member: string,
    signature?: string,
    body?: unknown[],
  ): Promise<unknown[] | null> => {
    // Another hold may have begun when one ends.
    while (held) await held;
    return client?.call({ destination, path, interface: name, member, signature, body }, CALL_MS) ?? null;
  };
  const askNode = (
    { dest, path }: AtspiNodeRef,
    name: string,
    member: string,
    signature?: string,
    body?: unknown[],
  ) => ask(dest, path, name, member, signature, body);
  const property = async (node: AtspiNodeRef, name: string, member: string) =>
    propertyOf(await askNode(node, PROPERTIES, 'Get', 'ss', [name, member]));

  const children = async (node: AtspiNodeRef): Promise<AtspiNodeRef[] | null> => {
    const answer = await askNode(node, ACCESSIBLE, 'GetChildren');
    return answer && nodesOf(answer[0]);
  };
  const state = async (node: AtspiNodeRef): Promise<AccessibleState | null> => {
    const bits = ((await askNode(node, ACCESSIBLE, 'GetState'))?.[0] as number[] | undefined)?.[0];
    if (bits === undefined) return null;
    const has = (bit: number) => (bits & bit) !== 0;
    return {
      focused: has(FOCUSED),
      active: has(ACTIVE),
      showing: has(SHOWING),
      oneLine: has(SINGLE_LINE),
    };
  };
  const box = async (node: AtspiNodeRef) =>
    rectOf(await askNode(node, 'org.a11y.atspi.Component', 'GetExtents', 'u', [0]));
  const caretOffset = async (node: AtspiNodeRef) =>
    numberOf(await property(node, 'org.a11y.atspi.Text', 'CaretOffset'));

  return {
    async connect() {
      if (client?.isOpen()) return true;
      connecting ??= open()
        .catch(() => false)
        .finally(() => {
          connecting = null;
        });
      return connecting;
    },
    disconnect() {
      client?.close();
      client = null;
    },
    async applications() {
      const answer = await ask('org.a11y.atspi.Registry', ROOT, ACCESSIBLE, 'GetChildren');
      return answer && nodesOf(answer[0]);
    },
    childCount: async (node) => numberOf(await property(node, ACCESSIBLE, 'ChildCount')),
    children,
    indexInParent: async (node) => numberOf((await askNode(node, ACCESSIBLE, 'GetIndexInParent'))?.[0]),
    async childAtCaret(node) {
      const offset = await caretOffset(node);
      if (offset === null || offset < 0) return null;
      const index = numberOf((await askNode(node, HYPERTEXT, 'GetLinkIndex', 'i', [offset]))?.[0]);
      if (index === null || index < 0) return null;
      const [link] = nodesOf(await askNode(node, HYPERTEXT, 'GetLink', 'i', [index]));
      if (!link) return null;
      return nodesOf(await askNode(link, 'org.a11y.atspi.Hyperlink', 'GetObject', 'i', [0]))[0] ?? null;
    },
    async processOf(dest) {
      const bus = 'org.freedesktop.DBus';
      return numberOf(
        (await ask(bus, '/org/freedesktop/DBus', bus, 'GetConnectionUnixProcessID', 's', [dest]))?.[0],
      );
    },
    async wake(dest) {
      await ask(dest, ROOT, ACCESSIBLE, 'GetAttributes');
    },
    async focusedObjects(within) {
      const rule = [[FOCUSED, 0], MATCH_ALL, [], MATCH_ALL, [], MATCH_ALL, [], MATCH_ALL, false];
      const answer = await askNode(
        within,
        'org.a11y.atspi.Collection',
        'GetMatches',
        '(aiia{ss}iaiiasib)uib',
        [rule, 1, MOST_FOCUSED, true],
      );
      return answer && nodesOf(answer[0]);
    },
    async toolkitOf(dest) {
      return textOf(await property({ dest, path: ROOT }, 'org.a11y.atspi.Application', 'ToolkitName'));
    },
    state,
    async role(node) {
      const name = textOf((await askNode(node, ACCESSIBLE, 'GetRoleName'))?.[0])
        ?.trim()
        .toLowerCase();
      // Qt and GTK 4 name a field for passwords like any other. Only the role's number tells.
      const isField = name === 'text' || name === GTK4_TEXT;
      const isPassword = isField && (await askNode(node, ACCESSIBLE, 'GetRole'))?.[0] === PASSWORD_TEXT;
      return isPassword ? 'password text' : (name ?? null);
    },
    name: async (node) => textOf(await property(node, ACCESSIBLE, 'Name')),
    caretOffset,
    async text(node, start, end) {
      return textOf((await askNode(node, 'org.a11y.atspi.Text', 'GetText', 'ii', [start, end]))?.[0]);
    },
    async characterBox(node, offset, from) {
      const of = [offset, from === 'screen' ? 0 : 1];
      return rectOf(await askNode(node, 'org.a11y.atspi.Text', 'GetCharacterExtents', 'iu', of));
    },
    box,
    async windowBox(dest) {
      const windows = (await children({ dest, path: ROOT })) ?? [];
      const states = await Promise.all(windows.map(state));
      const active = windows.find((_, at) => states[at]?.active);
      return active ? box(active) : null;
    },
    async switchOn() {
      const wish = ['org.a11y.Status', 'IsEnabled', ['b', true]];
      return (await onSessionBus('Set', PROPERTIES, 'ssv', wish)) !== null;
    },
    hold(until, limitMs) {
      const over = new Promise<unknown>((resolve) => setTimeout(resolve, limitMs));
      const end = Promise.race([until.catch(() => {}), over]).then(() => {
        if (held === end) held = null;
      });
      held = end;
    },
  };
};
