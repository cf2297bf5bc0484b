import type { BridgeParts } from './connectBridge.ts';

/**
 * Builds `window.tandrivel` inside the page's own world. Functions change their identity on the way from the
 * page to the preload, so only here can a callback be recognised again by `removeListener`.
 *
 * The shell sends this function over as text: it may use nothing from outside itself.
 */
export const publishBridge = ({ facts, send, sendSync, invoke, subscribe }: BridgeParts): void => {
  type Listener = (payload: unknown) => void;
  const subscriptions = new Map<string, { listener: Listener; end: () => void }[]>();

  const drop = (name: string, matches: (listener: Listener, end: () => void) => boolean) => {
    const held = subscriptions.get(name) ?? [];
    const kept = held.filter(({ listener, end }) => !matches(listener, end));
    if (kept.length) subscriptions.set(name, kept);
    else subscriptions.delete(name);
    for (const { end } of held.filter((one) => !kept.includes(one))) {
      try {
        end();
      } catch {
        // The page is going away.
      }
    }
  };

  const receive = (name: string, listener: Listener) => {
    const end = subscribe(name, (payload) => listener(payload));
    if (!end) return undefined;
    subscriptions.set(name, [...(subscriptions.get(name) ?? []), { listener, end }]);
    return () => drop(name, (_listener, other) => other === end);
  };

  const api = {
    send: (name: string, payload?: unknown) => send(name, payload),
    sendSync: (name: string) => sendSync(name),
    invoke: (name: string, payload?: unknown) => invoke(name, payload),
    receive,
    receiveOnce: (name: string, listener: Listener) => {
      const end = receive(name, (payload) => {
        end?.();
        listener(payload);
      });
    },
    removeListener: (name: string, listener: Listener) => drop(name, (other) => other === listener),
    removeAll: (name: string) => drop(name, () => true),
  };

  Object.defineProperty(globalThis, 'tandrivel', {
    value: Object.freeze({ ...facts, api: Object.freeze(api) }),
    enumerable: true,
  });
};
