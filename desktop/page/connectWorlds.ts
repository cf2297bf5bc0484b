/**
 * A page has two worlds that share its document but no object: the page's own scripts run in one, the preload
 * in the other. This carries calls between them, so that the page gets functions and never what is behind them.
 */

type Callable = (...args: unknown[]) => unknown;
type Packed =
  | { data: unknown }
  | { fn: number }
  | { later: number }
  /** An object or a list whose members hold functions. */
  | { members: [string, Packed][]; list: boolean };

type Message =
  | { call: number; args: Packed[] }
  | { result: Packed }
  | { failure: string }
  | { settled: number; result: Packed }
  | { settled: number; failure: string }
  | { released: number };

const isPromise = (value: unknown): value is Promise<unknown> => value instanceof Promise;
const isActive = (value: unknown) => typeof value === 'function' || isPromise(value);
const textOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

export interface OtherWorld {
  /** Calls the function that the other world offers first. */
  call(...args: unknown[]): unknown;
}

/** `channel` is a name that only the two worlds know. */
export const connectWorlds = (
  channel: { to: string; from: string },
  first: Callable = () => undefined,
): OtherWorld => {
  // The page may replace any of these later.
  const dispatch = window.dispatchEvent.bind(window);
  const Event = window.CustomEvent;
  const { stringify: write, parse: read } = JSON;

  const offered = new Map<number, Callable>([[0, first]]);
  const awaited = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  let lastId = 0;
  let reply: Message | undefined;

  const post = (message: Message) => dispatch(new Event(channel.to, { detail: write(message) }));
  const unused = new FinalizationRegistry<number>((id) => post({ released: id }));

  const pack = (value: unknown): Packed => {
    if (typeof value === 'function') {
      lastId += 1;
      offered.set(lastId, value as Callable);
      return { fn: lastId };
    }
    if (isPromise(value)) {
      lastId += 1;
      const settled = lastId;
      value.then(
        (result) => post({ settled, result: pack(result) }),
        (error) => post({ settled, failure: textOf(error) }),
      );
      return { later: settled };
    }
    if (value && typeof value === 'object' && Object.values(value).some(isActive)) {
      const members = Object.entries(value).map(([key, one]): [string, Packed] => [key, pack(one)]);
      return { members, list: Array.isArray(value) };
    }
    return { data: value };
  };

  const call = (id: number, args: unknown[]): unknown => {
    reply = undefined;
    // An event is handled before dispatching returns, so the reply is there at once.
    post({ call: id, args: args.map(pack) });
    const answer = reply as Message | undefined;
    if (answer && 'failure' in answer) throw new Error(answer.failure);
    return answer && 'result' in answer ? unpack(answer.result) : undefined;
  };

  const unpack = (packed: Packed): unknown => {
    if ('fn' in packed) {
      const proxy = (...args: unknown[]) => call(packed.fn, args);
      unused.register(proxy, packed.fn);
      return proxy;
    }
    if ('later' in packed) {
      return new Promise((resolve, reject) => awaited.set(packed.later, { resolve, reject }));
    }
    if ('members' in packed) {
      const entries = packed.members.map(([key, value]) => [key, unpack(value)] as const);
      return packed.list ? entries.map(([, value]) => value) : Object.fromEntries(entries);
    }
    return packed.data;
  };

  window.addEventListener(channel.from, (event) => {
    const message = read((event as CustomEvent<string>).detail) as Message;
    if ('call' in message) {
      let answer: Message;
      try {
        answer = { result: pack(offered.get(message.call)?.(...message.args.map(unpack))) };
      } catch (error) {
        answer = { failure: textOf(error) };
      }
      post(answer);
    } else if ('settled' in message) {
      const promise = awaited.get(message.settled);
      awaited.delete(message.settled);
      if ('failure' in message) promise?.reject(new Error(message.failure));
      else promise?.resolve(unpack(message.result));
    } else if ('released' in message) {
      offered.delete(message.released);
    } else {
      reply = message;
    }
  });

  return { call: (...args) => call(0, args) };
};
