/** A lasting connection to one of the desktop's message buses. */
import type { EventEmitter } from 'node:events';
import { existsSync } from 'node:fs';

export interface DbusCall {
  destination: string;
  path: string;
  interface: string;
  member: string;
  signature?: string;
  body?: unknown[];
}

export interface DbusClient {
  /** The reply's values; null for an error, and when it takes longer. */
  call(call: DbusCall, limitMs: number): Promise<unknown[] | null>;
  /** Signals that fit the rule, from now on. */
  listen(rule: string, heard: (message: DbusMessage) => void): void;
  isOpen(): boolean;
  close(): void;
}

export const DBUS_TYPE = { call: 1, answer: 2, error: 3, signal: 4 } as const;

export interface DbusMessage {
  type: number;
  serial: number;
  replySerial?: number;
  sender?: string;
  destination?: string;
  interface?: string;
  member?: string;
  body?: unknown[];
}

/** The part of the library that is used here; it describes itself only partly. */
interface RawClient {
  connection: EventEmitter & { end(): void };
  invoke(call: object, answer: (error: unknown, ...values: unknown[]) => void): void;
}

const BUS = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
};

export const sessionBusAddress = (): string =>
  process.env.DBUS_SESSION_BUS_ADDRESS ?? `unix:path=/run/user/${process.getuid?.()}/bus`;

/** "unix:path=/run/bus,guid=…": the socket, where there is one. */
const socketOf = (address: string): string | null => {
  const [, kind, value = ''] = /unix:(path|abstract)=([^,;]+)/.exec(address) ?? [];
  const name = decodeURIComponent(value);
  if (kind === 'abstract') return `\0${name}`;
  return name && existsSync(name) ? name : null;
};

interface Opened {
  raw: RawClient;
  isOpen(): boolean;
}

const open = async (address: string, ended = () => {}): Promise<Opened | null> => {
  const socket = socketOf(address);
  if (!socket) return null;
  const { default: library } = await import('@homebridge/dbus-native');
  const raw = (library as unknown as { createClient(options: object): RawClient }).createClient({ socket });
  let isOpen = false;
  await new Promise<void>((resolve) => {
    raw.connection.once('connect', () => {
      isOpen = true;
      resolve();
    });
    // The desktop may end before the program: that is no error of ours.
    for (const end of ['error', 'end', 'close']) {
      raw.connection.on(end, () => {
        if (isOpen) ended();
        isOpen = false;
        resolve();
      });
    }
  });
  return isOpen ? { raw, isOpen: () => isOpen } : null;
};

const ask = ({ raw }: Opened, call: DbusCall, limitMs: number) =>
  new Promise<unknown[] | null>((resolve) => {
    const timer = setTimeout(resolve, limitMs, null);
    raw.invoke(call, (error, ...values) => {
      clearTimeout(timer);
      resolve(error ? null : values);
    });
  });

export const openDbus = async (address: string, ended?: () => void): Promise<DbusClient | null> => {
  const opened = await open(address, ended);
  if (!opened) return null;
  const { connection } = opened.raw;
  return {
    call: (call, limitMs) => ask(opened, call, limitMs),
    listen(rule, heard) {
      connection.on('message', (message: DbusMessage) => message.type === DBUS_TYPE.signal && heard(message));
      opened.raw.invoke({ ...BUS, member: 'AddMatch', signature: 's', body: [rule] }, () => {});
    },
    isOpen: opened.isOpen,
    close: () => connection.end(),
  };
};

const ANSWERS_WITHIN_MS = 2000;

/** Hears what others say to each other on the bus, as far as it fits the rules. */
export const overhearDbus = async (
  address: string,
  rules: readonly string[],
  heard: (message: DbusMessage) => void,
): Promise<{ close(): void } | null> => {
  const opened = await open(address);
  if (!opened) return null;
  const { connection } = opened.raw;
  const monitor = { ...BUS, interface: 'org.freedesktop.DBus.Monitoring', member: 'BecomeMonitor' };
  const isMonitor = await ask(opened, { ...monitor, signature: 'asu', body: [rules, 0] }, ANSWERS_WITHIN_MS);
  // The library would answer the calls that are meant for others.
  connection.removeAllListeners('message');
  connection.on('message', heard);
  // An input method's own bus knows only the older way.
  for (const rule of isMonitor ? [] : rules) {
    const body = [`eavesdrop='true',${rule}`];
    opened.raw.invoke({ ...BUS, member: 'AddMatch', signature: 's', body }, () => {});
  }
  return { close: () => connection.end() };
};
