import type { HelperHappenings, NativeHelper } from './nativeHelper.ts';

type Kind = keyof HelperHappenings;

export interface FakeNativeHelper extends NativeHelper {
  /** The commands that it was given, one a line. */
  readonly commands: string[];
  /** Whether it takes commands. */
  running: boolean;
  starts: number;
  /** Plays an event, as in `says('ptt-down', { heldMs: 0 })`. */
  says<K extends Kind>(kind: K, fields?: Partial<HelperHappenings[K]>): void;
}

/** A helper without a process: its keys come from the test. */
export const fakeNativeHelper = (): FakeNativeHelper => {
  const listeners = new Map<Kind, Set<(fields: never) => void>>();
  const fake: FakeNativeHelper = {
    commands: [],
    running: true,
    starts: 0,
    says(kind, fields) {
      for (const listener of listeners.get(kind) ?? []) listener((fields ?? {}) as never);
    },
    start: () => {
      fake.starts += 1;
    },
    on(kind, listener) {
      const all = listeners.get(kind) ?? new Set();
      listeners.set(kind, all.add(listener));
      return () => all.delete(listener);
    },
    send(...words) {
      if (fake.running) fake.commands.push(words.join(' '));
      return fake.running;
    },
    isWritable: () => fake.running,
    isReady: () => fake.running,
    wasEverReady: () => fake.running,
    usesInputDevices: () => false,
    health: () => ({ state: 'ok', errorCode: null }),
    retry: () => ({ state: 'ok', errorCode: null }),
    forceRelease: async () => fake.send('force-release'),
    restart: () => fake.says('gone', { exited: true }),
    stop() {
      fake.running = false;
    },
    kill: () => fake.stop(),
    permission: {
      isNeeded: () => false,
      isAlive: () => fake.running,
      isRespawnScheduled: () => false,
      release: () => fake.stop(),
      forgetAttempts() {},
    },
  };
  return fake;
};
