import type { PastePiece, PasteResult } from '#main/paste/pasteDoor.ts';
import type { Display } from './display.ts';
import { startHost } from './startHost.ts';

export interface PasteOrder {
  pieces: PastePiece[];
  /** From the window that `show` has brought up. */
  fromWindow?: boolean;
  /** Our window does not go away. */
  stuck?: boolean;
  whenBusy?: 'wait';
}
export type PasterOrder = ({ do: 'paste' } & PasteOrder) | { do: 'show' };

/** A process of its own that pastes through the program's door, also from a window of its own. */
export const startPaster = async (display: Display) => {
  const { order, stop } = await startHost<PasterOrder>(display, 'pasterHost.ts');
  return {
    paste: async (what: PasteOrder) => (await order({ do: 'paste', ...what })).answer as PasteResult,
    /** Answers whether the window has the keyboard. */
    show: async () => (await order({ do: 'show' })).answer as boolean,
    stop,
  };
};
