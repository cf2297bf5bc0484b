/**
 * The back button of a mouse, and an address that is set directly, change the place before anybody hears of it: with
 * unsaved text on the screen the window goes back to it, and on again after the question.
 */
import { unsavedForms } from './unsavedForms.ts';

/** Counted here: an address that is set directly has no number of the router's. */
const placeOf = (state: unknown): number | undefined => (state as { place?: number } | null)?.place;

const createHeldHistory = () => {
  let place = 0;
  let steps = 0;
  /** What the next event is, unless it is the user's. */
  let expected: 'back' | 'on' | null = null;

  const hear = (event: PopStateEvent) => {
    const heard = expected;
    expected = null;
    if (heard === 'on') return;
    if (heard === 'back') {
      event.stopImmediatePropagation();
      unsavedForms.leave(() => {
        expected = 'on';
        window.history.go(steps);
      });
      return;
    }
    steps = (placeOf(event.state) ?? place + 1) - place;
    if (steps === 0 || !unsavedForms.hasAny()) return;
    event.stopImmediatePropagation();
    expected = 'back';
    window.history.go(-steps);
  };

  return {
    /** Before there is a router, which would hear of it first. */
    listen: () => window.addEventListener('popstate', hear),
    /** To be told of each place that the router has gone to. */
    arrived(how: 'POP' | 'PUSH' | 'REPLACE') {
      const { state } = window.history;
      place = placeOf(state) ?? place + (how === 'REPLACE' ? 0 : 1);
      window.history.replaceState({ ...state, place }, '');
    },
  };
};

export const heldHistory = createHeldHistory();
