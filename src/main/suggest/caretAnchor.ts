import { areDifferentWindows, type ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import { pause } from '#shared/pause.ts';
import type { Caret } from './placement.ts';

const REMEMBERED_MS = 20_000;
/** For a first place; where one is known the popup waits only as long as nobody notices. */
const FIND_MS = 150;
const REFRESH_MS = 30;
const POLL_MS = 30;

/** Null: there is no telling now. "refused": the application tells, but not the truth. */
export type CaretAnswer = Caret | null | 'refused';

/** Where the caret stood last, for a popup that has to come up at once. */
export interface CaretAnchor {
  position(): Caret | null;
  /** Looks where it is now; resolves when that is known, or takes too long. */
  find(): Promise<void>;
  /** A click moved the caret somewhere. */
  forget(): void;
}

interface AnchorNeeds {
  read(): CaretAnswer | Promise<CaretAnswer>;
  /** Some applications are asked anew until they answer. */
  polls: boolean;
  /** Where the caret stood in one window says nothing about the next. */
  windowInFront(): ForegroundWindowRef | null;
  /** The caret was found when nobody waited for it any more. */
  moved(): void;
}

export const createCaretAnchor = ({ read, polls, windowInFront, moved }: AnchorNeeds): CaretAnchor => {
  let known: { caret: Caret; at: number; window: ForegroundWindowRef | null } | null = null;
  let clicks = 0;

  const position = () => {
    if (!known || Date.now() - known.at >= REMEMBERED_MS) return null;
    return areDifferentWindows(known.window, windowInFront()) ? null : known.caret;
  };

  /** Answers whether there is nothing more to wait for. */
  const look = async (): Promise<boolean> => {
    const before = clicks;
    const answer = await read();
    if (before !== clicks) return true;
    if (answer === 'refused') known = null;
    else if (answer) known = { caret: answer, at: Date.now(), window: windowInFront() };
    return answer !== null || !polls;
  };

  return {
    position,
    async find() {
      const limit = position() ? REFRESH_MS : FIND_MS;
      const end = Date.now() + limit;
      let waits = true;
      const search = async () => {
        while (!(await look()) && !position() && Date.now() + POLL_MS < end) await pause(POLL_MS);
        if (!waits) moved();
      };
      const searched = search().catch(() => {});
      await Promise.race([searched, pause(limit)]);
      waits = false;
    },
    forget() {
      clicks += 1;
      known = null;
    },
  };
};
