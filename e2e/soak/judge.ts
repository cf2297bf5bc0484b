import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { Action } from './action.ts';
import type { Place } from './activation.ts';
import type { Desk } from './startDesk.ts';

const ARRIVES_WITHIN_MS = 8000;
const CLOSES_WITHIN_MS = 5000;
/** The editor is read by saving its text, which must not happen in the midst of an expansion. */
const EDITOR_SETTLES_MS = 2500;

/** Says what is wrong after an action: with the text, with windows, or with texts that stood there before. */
export const createJudge = ({ display, applications, press, suggestionsWindow }: Desk) => {
  /** What each field held when it was last looked at. */
  const left = new Map<Place, string>();
  let inFront = '';

  const read = async (place: Place) => {
    const text = await applications[place].text();
    // The editor ends its last line by itself.
    return place === 'editor' && text.endsWith('\n') ? text.slice(0, -1) : text;
  };
  const activeWindow = async () => (await display.tool('xdotool', 'getactivewindow').catch(() => '')).trim();
  /** Whatever can be seen but suggestions, which may stay until the user does something. */
  const openWindows = async () => {
    const found = await display.tool('xdotool', 'search', '--onlyvisible', '--name', '.').catch(() => '');
    const popup = await suggestionsWindow();
    return found.split('\n').filter((id) => id && id !== popup);
  };
  /** The terminal is emptied from outside. A user presses keys for that, and the program goes by them. */
  const deleteInTerminal = async (found: string) => {
    await applications.terminal.bringToFront();
    await press('BackSpace');
    await waitUntil(async () => (await read('terminal')) !== found, 20, 1000);
  };
  let windows: string[] = [];

  return {
    async begin(place: Place): Promise<string | null> {
      if (windows.length === 0) windows = await openWindows();
      const before = left.get(place);
      if (place === 'editor') await applications.editor.bringToFront();
      const found = before === undefined ? undefined : await read(place);
      if (found && place === 'terminal') await deleteInTerminal(found);
      await applications[place].focus();
      inFront = await activeWindow();
      if (found === before) return null;
      return `in the ${place}, which nobody used: ${JSON.stringify(before)} has become ${JSON.stringify(found)}`;
    },

    async end({ place, expected }: Action): Promise<string | null> {
      if (place === 'editor') await pause(EDITOR_SETTLES_MS);
      let found = '';
      const hasArrived = async () => {
        found = await read(place);
        return found === expected;
      };
      const isExact = await waitUntil(hasArrived, 50, ARRIVES_WITHIN_MS);
      left.set(place, found);
      if (!isExact) {
        return `in the ${place}\n    expected ${JSON.stringify(expected)}\n    found    ${JSON.stringify(found)}`;
      }
      let [extra, front]: [string[], string] = [[], ''];
      const isTidy = async () => {
        extra = (await openWindows()).filter((id) => !windows.includes(id));
        front = await activeWindow();
        return extra.length === 0 && front === inFront;
      };
      if (await waitUntil(isTidy, 50, CLOSES_WITHIN_MS)) return null;
      const names = await Promise.all(
        [...extra, front].map((id) => display.tool('xdotool', 'getwindowname', id).catch(() => id)),
      );
      return `a window is left open or has the keyboard: ${names.map((name) => name.trim()).join(', ')}`;
    },
  };
};
