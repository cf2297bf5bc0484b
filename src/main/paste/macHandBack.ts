/** On macOS no window can be named: the application under the mouse, or under our window, gets the keyboard back. */

import { pause } from '#shared/pause.ts';
import type { PasteOrigin } from '#shared/records.ts';
import type { FocusAtPoint, ScreenPoint } from '../ports/mac/macFocusAddon.ts';

const AFTER_FOCUS_MS = 100;
const HIDES_WITHIN_MS = { picker: 200, others: 60 };

interface MacHandBackNeeds {
  focusAddons: readonly [fast: FocusAtPoint, standard: FocusAtPoint];
  hideApp(limitMs: number): Promise<void>;
  cursor(): ScreenPoint;
  /** The middle of the window that asks. */
  centreOf(origin: PasteOrigin): ScreenPoint | null;
}

export const createMacHandBack = ({ focusAddons, hideApp, cursor, centreOf }: MacHandBackNeeds) => {
  let summonedAt: ScreenPoint | null = null;
  return {
    /** The user is at the application to which an answer belongs, however long it takes. */
    noteSummoned(): void {
      summonedAt = cursor();
    },
    async handBack(origin: PasteOrigin): Promise<boolean> {
      const places = [origin === 'ai_command' ? summonedAt : cursor(), centreOf(origin)];
      await hideApp(origin === 'picker' ? HIDES_WITHIN_MS.picker : HIDES_WITHIN_MS.others);
      const isFocused = focusAddons.some((focus) => places.some((place) => focus(place)));
      if (isFocused) await pause(AFTER_FOCUS_MS);
      return isFocused;
    },
  };
};

export type MacHandBack = ReturnType<typeof createMacHandBack>;
