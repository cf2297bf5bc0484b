/** Stands in for the main process in tests of pages: answers requests from a table and records what it got. */
import type {
  NoticeName,
  NoticePayload,
  PayloadArgs,
  RequestAnswer,
  RequestName,
  RequestPayload,
} from '#shared/messages.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';

type Answer<N extends RequestName> = RequestAnswer<N> | ((payload: RequestPayload<N>) => unknown);
export type Answers = { [N in RequestName]?: Answer<N> };

export const installFakeBridge = (answers: Answers = {}, facts: Partial<WindowBridge> = {}) => {
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  /** Requests and sends in their order. */
  const messages: { name: string; payload: unknown }[] = [];

  const listenersOf = (name: string) => {
    const held = listeners.get(name) ?? new Set();
    listeners.set(name, held);
    return held;
  };

  const api = {
    send: (name: string, payload?: unknown) => void messages.push({ name, payload }),
    sendSync: () => false,
    async invoke(name: string, payload?: unknown) {
      messages.push({ name, payload });
      const answer: unknown = answers[name as RequestName];
      return typeof answer === 'function' ? answer(payload) : answer;
    },
    receive(name: string, listener: (payload: unknown) => void) {
      listenersOf(name).add(listener);
      return () => listenersOf(name).delete(listener);
    },
    receiveOnce(name: string, listener: (payload: unknown) => void) {
      const end = api.receive(name, (payload) => {
        end();
        listener(payload);
      });
    },
    removeListener: (name: string, listener: (payload: unknown) => void) =>
      void listenersOf(name).delete(listener),
    removeAll: (name: string) => listenersOf(name).clear(),
  };

  const bridge = {
    isMacOs: facts.platform === 'darwin',
    platform: 'linux',
    arch: 'x64',
    appVersion: '1.2.3',
    deviceId: 'device-1',
    deviceName: 'Büro',
    telemetryMutedForTests: false,
    apiServer: 'http://server',
    ...facts,
    api,
  } as unknown as WindowBridge;
  (globalThis as { tandrivel?: WindowBridge }).tandrivel = bridge;

  return {
    answers,
    messages,
    names: () => messages.map(({ name }) => name),
    payloadsOf: (name: string) => messages.filter((sent) => sent.name === name).map(({ payload }) => payload),
    /** Sends a notice as the main process does. */
    emit<N extends NoticeName>(name: N, ...[payload]: PayloadArgs<NoticePayload<N>>) {
      for (const listener of [...listenersOf(name)]) listener(payload);
    },
    remove() {
      (globalThis as { tandrivel?: WindowBridge }).tandrivel = undefined;
    },
  };
};
