/** A desktop's panel and its notices: what the program shows outside its own windows, and clicks on it. */
import { spawn } from 'node:child_process';
import dbus from '@homebridge/dbus-native';

/** The library's own types leave most of it out. */
interface RawBus {
  invoke(message: object, answer: (error: { message: string } | null, ...values: unknown[]) => void): void;
  exportInterface(target: object, path: string, description: object): void;
  sendSignal(path: string, name: string, member: string, types: string, values: unknown[]): void;
  requestName(name: string, flags: number, done: () => void): void;
}

type Properties = [string, [unknown, [unknown]]][];
type Layout = [id: number, properties: Properties, children: [unknown, [Layout]][]];

export interface PanelItem {
  id: number;
  label: unknown;
  ticked: boolean;
}

export interface Panel {
  /** For the programs that are to show up here. */
  env: { DBUS_SESSION_BUS_ADDRESS: string };
  /** Title and body of each notice so far. */
  notices: string[][];
  clickNotice(): void;
  /** Once a program has put its icon there. */
  menu(): Promise<PanelItem[]>;
  press(label: string): Promise<void>;
  /** An item that was read from the menu before. */
  pressItem(item: PanelItem): Promise<void>;
  tooltip(): Promise<string>;
  show(): Promise<void>;
  stop(): void;
}

const NOTICES = { name: 'org.freedesktop.Notifications', path: '/org/freedesktop/Notifications' };
const WATCHER = 'org.kde.StatusNotifierWatcher';
const MENU = 'com.canonical.dbusmenu';
const ITEM = 'org.kde.StatusNotifierItem';

/** `late`: the notices are there, the panel comes with `show`. */
export const startPanel = async ({ late = false } = {}): Promise<Panel> => {
  const daemon = spawn('dbus-daemon', ['--session', '--nofork', '--print-address'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const address = await new Promise<string>((resolve) => {
    daemon.stdout.once('data', (line: Buffer) => resolve(line.toString().trim()));
  });
  const { createClient } = dbus as unknown as { createClient(options: object): RawBus };
  const bus = createClient({ socket: /path=([^,]+)/.exec(address)?.[1] });
  const own = (name: string) => new Promise<void>((done) => bus.requestName(name, 0, done));

  const notices: string[][] = [];
  let actions: string[] = [];
  const server = {
    Notify(...values: unknown[]) {
      notices.push(values.slice(3, 5) as string[]);
      actions = values[5] as string[];
      return notices.length;
    },
    CloseNotification() {},
  };
  bus.exportInterface(server, NOTICES.path, {
    name: NOTICES.name,
    methods: {
      Notify: ['susssasa{sv}i', 'u'],
      CloseNotification: ['u', ''],
    },
  });

  const ask = (
    destination: string,
    ...[path, name, member, signature, body]: [string, string, string, string, unknown[]]
  ) =>
    new Promise<unknown[]>((resolve, reject) => {
      bus.invoke({ destination, path, interface: name, member, signature, body }, (error, ...values) =>
        error ? reject(new Error(error.message)) : resolve(values),
      );
    });
  const readItem = async (owner: string, property: string) => {
    const properties = 'org.freedesktop.DBus.Properties';
    const [value] = await ask(owner, '/StatusNotifierItem', properties, 'Get', 'ss', [ITEM, property]);
    return (value as [unknown, [unknown]])[1][0];
  };

  let register = (_owner: string) => {};
  let icon = new Promise<string>((resolve) => {
    register = resolve;
  });
  const watcher = {
    async RegisterStatusNotifierItem(_path: string, { sender }: { sender: string }) {
      // An input method that is installed here shows its keyboard.
      if ((await readItem(sender, 'Category')) !== 'ApplicationStatus') return;
      icon = Promise.resolve(sender);
      register(sender);
    },
  };
  bus.exportInterface(watcher, '/StatusNotifierWatcher', {
    name: WATCHER,
    methods: { RegisterStatusNotifierItem: ['s', ''] },
  });
  await Promise.all([own(NOTICES.name), ...(late ? [] : [own(WATCHER)])]);

  /** Panels ask for the items first, then for what they look like. */
  const menu = async () => {
    const owner = await icon;
    const [, root] = await ask(owner, '/MenuBar', MENU, 'GetLayout', 'iias', [0, -1, ['type']]);
    const ids = (root as Layout)[2].map(([, [[id]]]) => id);
    const [items] = await ask(owner, '/MenuBar', MENU, 'GetGroupProperties', 'aias', [ids, []]);
    return (items as [number, Properties][]).map(([id, properties]) => {
      const read = (name: string) => properties.find(([property]) => property === name)?.[1][1][0];
      return { id, label: read('label'), ticked: read('toggle-state') === 1 };
    });
  };

  const pressItem = async ({ id }: PanelItem) => {
    const click = [id, 'clicked', ['s', ''], 0];
    await ask(await icon, '/MenuBar', MENU, 'EventGroup', 'a(isvu)', [[click]]);
  };

  return {
    env: { DBUS_SESSION_BUS_ADDRESS: address },
    notices,
    clickNotice() {
      const [action, label] = actions;
      // As on desktops that show it as a button.
      if (!label) throw new Error('There is nothing to click');
      bus.sendSignal(NOTICES.path, NOTICES.name, 'ActionInvoked', 'us', [notices.length, action]);
    },
    menu,
    async press(label) {
      const item = (await menu()).find((one) => one.label === label);
      if (!item) throw new Error(`The menu has no "${label}"`);
      await pressItem(item);
    },
    pressItem,
    async tooltip() {
      const [, , title] = (await readItem(await icon, 'ToolTip')) as [string, unknown, string, string];
      return title;
    },
    show: () => own(WATCHER),
    stop: () => void daemon.kill(),
  };
};
