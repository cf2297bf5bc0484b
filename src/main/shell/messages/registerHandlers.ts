import type { IpcMain, IpcMainEvent, IpcMainInvokeEvent } from 'electron';
import type { AllHandlers, Sender } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import type { RequestName, SendName, SyncName } from '#shared/messages.ts';
import { isTestRequest, maySend } from './senderRules.ts';

const log = logger('messages');

type AnyHandler = (payload: unknown, sender: Sender) => unknown;

interface Rules {
  senderOf(event: IpcMainEvent | IpcMainInvokeEvent): Sender | null;
  testMode: boolean;
}

/** The one place where pages' messages come in: each is checked for its sender before its handler runs. */
export const registerHandlers = (
  ipc: Pick<IpcMain, 'handle' | 'on'>,
  { requests, sends, syncs }: AllHandlers,
  { senderOf, testMode }: Rules,
): void => {
  const accepted = (
    event: IpcMainEvent | IpcMainInvokeEvent,
    name: RequestName | SendName,
    payload: unknown,
  ) => {
    const sender = senderOf(event);
    if (sender && maySend(name, payload, sender, testMode)) return sender;
    log.warn(`refused ${name} from ${sender?.window ?? 'an unknown page'}`);
    return null;
  };

  for (const [name, handler] of Object.entries(requests) as [RequestName, AnyHandler][]) {
    if (isTestRequest(name) && !testMode) continue;
    ipc.handle(name, async (event, payload: unknown) => {
      const sender = accepted(event, name, payload);
      if (!sender) return undefined;
      try {
        return await handler(payload, sender);
      } catch (error) {
        log.warn(`${name} failed:`, error);
        throw error;
      }
    });
  }

  for (const [name, handler] of Object.entries(sends) as [SendName, AnyHandler][]) {
    ipc.on(name, (event, payload: unknown) => {
      const sender = accepted(event, name, payload);
      if (!sender) return;
      try {
        handler(payload, sender);
      } catch (error) {
        log.warn(`${name} failed:`, error);
      }
    });
  }

  for (const [name, handler] of Object.entries(syncs) as [SyncName, (sender: Sender) => unknown][]) {
    ipc.on(name, (event) => {
      const sender = senderOf(event);
      // The page stands still until there is an answer, so there must always be one.
      try {
        event.returnValue = sender ? handler(sender) : null;
      } catch (error) {
        log.warn(`${name} failed:`, error);
        event.returnValue = null;
      }
    });
  }
};
