import { type ChildProcess, spawn } from 'node:child_process';
import dbus from '@homebridge/dbus-native';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Display, startDisplay } from './harness/display.ts';
import { startProgram } from './harness/program.ts';

/** The library's own types leave most of it out. */
interface RawBus {
  invoke(message: object, answer: (error: { message: string } | null, ...values: unknown[]) => void): void;
  exportInterface(target: object, path: string, description: object): void;
  sendSignal(path: string, name: string, member: string, types: string, values: unknown[]): void;
  requestName(name: string, flags: number, done: () => void): void;
}

let display: Display;
let daemon: ChildProcess;
let address: string;
let bus: RawBus;

const call = (
  destination: string,
  path: string,
  name: string,
  member: string,
  signature: string,
  body: unknown[],
) =>
  new Promise<unknown[]>((resolve, reject) => {
    bus.invoke({ destination, path, interface: name, member, signature, body }, (error, ...values) =>
      error ? reject(new Error(error.message)) : resolve(values),
    );
  });

/** A desktop's panel: it hears of tray icons. */
const offerPanel = () =>
  new Promise<string>((registered) => {
    const name = 'org.kde.StatusNotifierWatcher';
    const RegisterStatusNotifierItem = (_path: string, message: { sender: string }) =>
      registered(message.sender);
    bus.exportInterface({ RegisterStatusNotifierItem }, '/StatusNotifierWatcher', {
      name,
      methods: { RegisterStatusNotifierItem: ['s', ''] },
    });
    bus.requestName(name, 0, () => {});
  });

beforeAll(async () => {
  display = await startDisplay();
  daemon = spawn('dbus-daemon', ['--session', '--nofork', '--print-address'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  address = await new Promise((resolve) => {
    daemon.stdout?.once('data', (line: Buffer) => resolve(line.toString().trim()));
  });
  const socket = /path=([^,]+)/.exec(address)?.[1];
  const { createClient } = dbus as unknown as { createClient(options: object): RawBus };
  bus = createClient({ socket });
});
afterAll(async () => {
  daemon.kill();
  await display.stop();
});

test('the panel shows an icon whose menu ends the program', async () => {
  const registered = offerPanel();
  const program = await startProgram({ display, env: { DBUS_SESSION_BUS_ADDRESS: address } });
  const owner = await registered;
  await program.page('dashboard');

  type Layout = [id: number, properties: [string, [unknown, [string]]][], children: [unknown, [Layout]][]];
  const menu = 'com.canonical.dbusmenu';
  const [, root] = await call(owner, '/MenuBar', menu, 'GetLayout', 'iias', [0, -1, []]);
  const items = (root as Layout)[2].map(([, [[id, properties]]]) => ({
    id,
    label: properties.find(([name]) => name === 'label')?.[1][1][0],
  }));
  const quit = items.find(({ label }) => label === 'Quit');
  expect(items.map(({ label }) => label)).toContain('Open Tandrivel Raradi');

  await call(owner, '/MenuBar', menu, 'Event', 'isvu', [quit?.id, 'clicked', ['s', ''], 0]);
  expect(await program.ended).toBe(0);
  await program.stop();
});

test('a click on a notice reaches the program', async () => {
  const name = 'org.freedesktop.Notifications';
  const path = '/org/freedesktop/Notifications';
  const seen: unknown[][] = [];
  const server = {
    Notify(...values: unknown[]) {
      seen.push(values);
      setTimeout(() => bus.sendSignal(path, name, 'ActionInvoked', 'us', [7, 'default']), 20);
      return 7;
    },
  };
  bus.exportInterface(server, path, { name, methods: { Notify: ['susssasa{sv}i', 'u'] } });
  await new Promise<void>((done) => bus.requestName(name, 0, done));

  process.env.DBUS_SESSION_BUS_ADDRESS = address;
  const { Notification } = await import('../desktop/notification.ts');
  const notice = new Notification({ title: 'Off', body: 'Type <b> & see' });
  const clicked = new Promise((resolve) => notice.once('click', resolve));
  notice.show();
  await clicked;
  expect(seen[0]?.slice(3, 5)).toEqual(['Off', 'Type &lt;b&gt; &amp; see']);
});
