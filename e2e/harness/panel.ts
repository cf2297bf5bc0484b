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
  const server = {
    Notify(...values: unknown[]) {
      notices.push(values.slice(3, 5) as string[]);
      return notices.length;
    },
    CloseNotification() {},
    // Without these a browser shows its pages' notices by itself.
    GetCapabilities: () => ['actions', 'body'],
    GetServerInformation: () => ['panel', 'tests', '1', '1.2'],
  };
  bus.exportInterface(server, NOTICES.path, {
    name: NOTICES.name,
    methods: {
      Notify: ['susssasa{sv}i', 'u'],
      CloseNotification: ['u', ''],
      GetCapabilities: ['', 'as'],
      GetServerInformation: ['', 'ssss'],
    },
  });

  let register = (_owner: string) => {};
  let icon = new Promise<string>((resolve) => {
    register = resolve;
  });
  const watcher = {
    RegisterStatusNotifierItem(_path: string, { sender }: { sender: string }) {
      icon = Promise.resolve(sender);
      register(sender);
    },
  };
  bus.exportInterface(watcher, '/StatusNotifierWatcher', {
    name: WATCHER,
    methods: { RegisterStatusNotifierItem: ['s', ''] },
  });
  await Promise.all([own(NOTICES.name), ...(late ? [] : [own(WATCHER)])]);

  const call = async (path: string, name: string, member: string, signature: string, body: unknown[]) => {
    const destination = await icon;
    return new Promise<unknown[]>((resolve, reject) => {
      bus.invoke({ destination, path, interface: name, member, signature, body }, (error, ...values) =>
        error ? reject(new Error(error.message)) : resolve(values),
      );
    });
  };
  const menu = async () => {
    const [, root] = await call('/MenuBar', MENU, 'GetLayout', 'iias', [0, -1, []]);
    return (root as Layout)[2].map(([, [[id, properties]]]) => {
      const read = (name: string) => properties.find(([property]) => property === name)?.[1][1][0];
      return { id, label: read('label'), ticked: read('toggle-state') === 1 };
    });
  };

  const pressItem = async ({ id }: PanelItem) => {
    await call('/MenuBar', MENU, 'Event', 'isvu', [id, 'clicked', ['s', ''], 0]);
  };

  return {
    env: { DBUS_SESSION_BUS_ADDRESS: address },
    notices,
    clickNotice: () =>
      bus.sendSignal(NOTICES.path, NOTICES.name, 'ActionInvoked', 'us', [notices.length, 'default']),
    menu,
    async press(label) {
      const item = (await menu()).find((one) => one.label === label);
      if (!item) throw new Error(`The menu has no "${label}"`);
      await pressItem(item);
    },
    pressItem,
    async tooltip() {
      const properties = 'org.freedesktop.DBus.Properties';
      const names = ['org.kde.StatusNotifierItem', 'ToolTip'];
      const [value] = await call('/StatusNotifierItem', properties, 'Get', 'ss', names);
      const [, [[, , title]]] = value as [unknown, [[string, unknown, string, string]]];
      return title;
    },
    show: () => own(WATCHER),
    stop: () => void daemon.kill(),
  };
};
