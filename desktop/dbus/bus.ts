/** The desktop's message bus, as far as there is one. */
import type { EventEmitter } from 'node:events';
import { existsSync } from 'node:fs';

export interface BusInterface {
  name: string;
  /** Name to the types of what goes in and what comes out. */
  methods: Record<string, [string, string]>;
  properties: Record<string, string>;
  signals: Record<string, [string]>;
}

/** The client library, which describes only a part of itself. */
interface RawBus {
  connection: EventEmitter;
  name?: string;
  signals: EventEmitter;
  invoke(message: object, answer: (error: { message: string } | null, ...values: unknown[]) => void): void;
  mangle(path: string, name: string, member: string): string;
  addMatch(rule: string): void;
  exportInterface(target: object, path: string, description: BusInterface): void;
  sendSignal(path: string, name: string, member: string, types: string, values: unknown[]): void;
}

export interface Address {
  service: string;
  path: string;
  name: string;
}

export interface Bus {
  call(to: Address, member: string, types?: string, values?: unknown[]): Promise<unknown[]>;
  on(from: Address, member: string, listener: (...values: unknown[]) => void): void;
  /** `target` holds the methods and the properties. */
  offer(path: string, description: BusInterface, target: object): void;
  signal(path: string, name: string, member: string, types?: string, values?: unknown[]): void;
}

const wrap = (raw: RawBus): Bus => ({
  call: ({ service, path, name }, member, types, values) =>
    new Promise((resolve, reject) => {
      const what = types ? { signature: types, body: values } : {};
      raw.invoke({ destination: service, path, interface: name, member, ...what }, (error, ...answer) =>
        error ? reject(new Error(error.message)) : resolve(answer),
      );
    }),
  on({ service, path, name }, member, listener) {
    raw.addMatch(`type='signal',sender='${service}',path='${path}',interface='${name}',member='${member}'`);
    raw.signals.on(raw.mangle(path, name, member), (values: unknown[] = []) => listener(...values));
  },
  offer: (path, description, target) => raw.exportInterface(target, path, description),
  signal: (path, name, member, types = '', values = []) => raw.sendSignal(path, name, member, types, values),
});

const connect = async (address: string | undefined): Promise<Bus | undefined> => {
  const path = /^unix:path=([^,;]+)/.exec(address ?? '')?.[1];
  const abstract = /^unix:abstract=([^,;]+)/.exec(address ?? '')?.[1];
  if (!abstract && !(path && existsSync(path))) return undefined;
  const { default: library } = await import('@homebridge/dbus-native');
  const { createClient } = library as unknown as { createClient(options: { socket: string }): RawBus };
  const raw = createClient({ socket: abstract ? `\0${abstract}` : path! });
  const connected = await new Promise<boolean>((resolve) => {
    raw.connection.once('connect', () => resolve(true));
    // Also later: the desktop may end before the program.
    raw.connection.on('error', () => resolve(false));
  });
  return connected ? wrap(raw) : undefined;
};

let session: Promise<Bus | undefined> | undefined;
let system: Promise<Bus | undefined> | undefined;

export const sessionBus = (): Promise<Bus | undefined> => {
  session ??= connect(
    process.env.DBUS_SESSION_BUS_ADDRESS ?? `unix:path=/run/user/${process.getuid?.()}/bus`,
  );
  return session;
};

export const systemBus = (): Promise<Bus | undefined> => {
  system ??= connect(process.env.DBUS_SYSTEM_BUS_ADDRESS ?? 'unix:path=/run/dbus/system_bus_socket');
  return system;
};
