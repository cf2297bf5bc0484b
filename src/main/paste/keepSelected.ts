/** For a text that is to come behind what is selected, not in its place. */

import { type CopyingKeys, copyChord } from '#main/output/copyChord.ts';
import { WindowChangedError } from '#main/output/strokeErrors.ts';
import type { ClipboardLoan } from '#main/output/userClipboard.ts';
import type { WaylandInject } from '#main/output/waylandInject.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';
import type { KeySender } from '#main/ports/keySender.ts';
import { copySelection } from './copySelection.ts';

/** An application copies at once; where nothing is selected, nobody should wait for long. */
const COPIES_WITHIN_MS = 400;

export interface KeptSelection {
  selected: { text: string; html?: string };
  /** Leads to its end; null where no arrow does. */
  arrow: 'left' | 'right' | null;
  /** The user has been there since it was selected. */
  mayBeGone: boolean;
}

interface Needs extends CopyingKeys {
  clipboard: ClipboardPort;
  keys: KeySender;
  wayland: Pick<WaylandInject, 'isActive' | 'key'>;
  arrowsLeaveCell?(): boolean;
}

interface Place {
  loan: ClipboardLoan;
  /** Runs it while the application is in front, or throws. */
  whileThere(press: () => void): void;
  /** Something was typed there, which has taken the selection's place. */
  isTypedOver(): boolean;
}

export const createKeepSelected = (needs: Needs) => {
  const { clipboard, keys, wayland } = needs;
  /** Null when nothing is selected. */
  const selectedNow = async ({ loan, whileThere }: Place) => {
    const press = async () => {
      whileThere(() => {
        if (wayland.isActive()) wayland.key('ctrl+c');
        else keys.tap(...copyChord(needs));
      });
      return () => true;
    };
    return copySelection(clipboard, loan, { press, limitMs: COPIES_WITHIN_MS });
  };

  /** Answers whether the caret stands where the text belongs. Else the text has to bring the selected one along. */
  return async ({ selected, arrow, mayBeGone }: KeptSelection, place: Place): Promise<boolean> => {
    // What is held arrives now, since a key that is pressed would come after it.
    place.whileThere(() => {});
    if (mayBeGone && !place.isTypedOver()) {
      // Another cell may be the current one by now, and a copied one waits to be pasted.
      if (needs.arrowsLeaveCell?.()) throw new WindowChangedError();
      const found = await selectedNow(place);
      if (found === null) return true;
      // It would give way to the old one.
      if (!arrow && found !== selected.text) throw new WindowChangedError();
    }
    let isBehind = false;
    place.whileThere(() => {
      if (!arrow || place.isTypedOver()) return;
      if (wayland.isActive()) wayland.key(arrow);
      else keys.tap(arrow);
      isBehind = true;
    });
    return isBehind;
  };
};
