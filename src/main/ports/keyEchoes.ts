/** What a keyboard hook says about one key. */
export interface HookKeyEvent {
  /** Hook key code. */
  keycode: number;
  pressed: boolean;
}

/**
 * Tells the hook's echoes of the program's own keys from the user's keys. The system reports both in the order in
 * which it handled them, so only the next expected event can be an echo; a key that the user types in between,
 * even one that is to come later, is the user's.
 */
export interface KeyEchoes {
  /** The program is about to send these events; answers how to take that back when sending fails. */
  expect(events: readonly HookKeyEvent[]): () => void;
  /** To be asked once for every event of the hook, in order. True: the program itself pressed this key. */
  isOwn(event: HookKeyEvent): boolean;
}

/** After this long an event that the hook has not reported will not come any more. */
export const ECHO_LIFETIME_MS = 1000;
/** The same for an event of a key that the user held too: the system may have swallowed it. */
export const DOUBTFUL_ECHO_LIFETIME_MS = 100;

interface Expected extends HookKeyEvent {
  until: number;
  doubtful: boolean;
}

export const keyEchoes = (now: () => number = () => performance.now()): KeyEchoes => {
  let queue: Expected[] = [];
  /** Keys that the user holds: the system reports neither a second press nor our release of such a key. */
  const held = new Set<number>();

  const dropOverdue = () => {
    const time = now();
    if (queue.some((event) => event.until < time)) queue = queue.filter((event) => event.until >= time);
  };

  const takeNext = (event: HookKeyEvent): boolean => {
    for (const [at, expected] of queue.entries()) {
      if (expected.keycode === event.keycode && expected.pressed === event.pressed) {
        queue.splice(0, at + 1);
        return true;
      }
      if (!expected.doubtful && !held.has(expected.keycode)) return false;
    }
    return false;
  };

  const noteUserKey = ({ keycode, pressed }: HookKeyEvent) => {
    if (pressed) {
      held.add(keycode);
      return;
    }
    held.delete(keycode);
    const until = now() + DOUBTFUL_ECHO_LIFETIME_MS;
    for (const expected of queue) {
      if (expected.keycode !== keycode) continue;
      expected.doubtful = true;
      expected.until = Math.min(expected.until, until);
    }
  };

  return {
    expect(events) {
      const until = now() + ECHO_LIFETIME_MS;
      const added = events.map(({ keycode, pressed }) => ({ keycode, pressed, until, doubtful: false }));
      queue.push(...added);
      return () => {
        queue = queue.filter((event) => !added.includes(event));
      };
    },
    isOwn(event) {
      if (queue.length > 0) {
        dropOverdue();
        const endsUserPress = !event.pressed && held.has(event.keycode);
        if (!endsUserPress && takeNext(event)) return true;
      }
      noteUserKey(event);
      return false;
    },
  };
};
