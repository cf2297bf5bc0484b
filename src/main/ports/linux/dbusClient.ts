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
  isOpen(): boolean;
  close(): void;
}

/** The part of the library that is used here; it describes itself only partly. */
interface RawClient {
  connection: EventEmitter & { end(): void };
  invoke(call: object, answer: (error: unknown, ...values: unknown[]) => void): void;
}

export const sessionBusAddress = (): string =>
  process.env.DBUS_SESSION_BUS_ADDRESS ?? `unix:path=/run/user/${process.getuid?.()}/bus`;

/** "unix:path=/run/bus,guid=…": the socket, where there is one. */
const socketOf = (address: string): string | null => {
  const [, kind, value = ''] = /unix:(path|abstract)=([^,;]+)/.exec(address) ?? [];
  const name = decodeURIComponent(value);
  if (kind === 'abstract') return `\0${name}`;
  return name && existsSync(name) ? name : null;
};

export const openDbus = async (address: string): Promise<DbusClient | null> => {
  const socket = socketOf(address);
  if (!socket) return null;
  const { default: library } = await import('@homebridge/dbus-native');
  const raw = (library as unknown as { createClient(options: object): RawClient }).createClient({ socket });
  let open = await new Promise<boolean>((resolve) => {
    raw.connection.once('connect', () => resolve(true));
    // The desktop may end before the program: that is no error of ours.
    for (const end of ['error', 'end', 'close']) {
      raw.connection.on(end, () => {
        open = false;
        resolve(false);
      });
    }
  });
  if (!open) return null;
  return {
    call: (call, limitMs) =>
      new Promise((resolve) => {
        const timer = setTimeout(resolve, limitMs, null);
        raw.invoke(call, (error, ...values) => {
          clearTimeout(timer);
          resolve(error ? null : values);
        });
      }),
    isOpen: () => open,
    close: () => raw.connection.end(),
  };
};
