import { EventEmitter } from 'node:events';
import type { IpcMain, IpcMainEvent, IpcMainInvokeEvent } from 'electron';

type Handler = (event: IpcMainInvokeEvent, ...args: unknown[]) => unknown;

const handlers = new Map<string, Handler>();
const events = new EventEmitter();
// One listener a window and message is usual.
events.setMaxListeners(0);

export const ipcMain = Object.assign(events, {
  handle(name: string, handler: Handler) {
    if (handlers.has(name)) throw new Error(`Attempted to register a second handler for '${name}'`);
    handlers.set(name, handler);
  },
} satisfies Partial<Record<keyof IpcMain, unknown>>);

export const answerRequest = async (event: unknown, name: string, args: unknown[]): Promise<unknown> => {
  const handler = handlers.get(name);
  if (!handler) throw new Error(`No handler registered for '${name}'`);
  return handler(event as IpcMainInvokeEvent, ...args);
};

/** Answers what a listener has put into the event's `returnValue`. */
export const deliverMessage = (event: object, name: string, args: unknown[]): unknown => {
  events.emit(name, event, ...args);
  return (event as IpcMainEvent).returnValue;
};
