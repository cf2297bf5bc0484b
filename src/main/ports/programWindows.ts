/** The program's own windows, as the areas see them: kept ready, hidden, and filled when they are needed. */
import type { BrowserWindow, Display, Point, Rectangle } from 'electron';
import type { NoticeName, NoticePayload } from '#shared/messages.ts';
import type { WindowKind } from '#shared/windows.ts';

export type ProgramWindow = BrowserWindow;
export type { Display, Point, Rectangle };

export interface Reveal<Name extends NoticeName> {
  /** Left out: in the middle of the display, in the size of its kind. */
  bounds?: Rectangle;
  /** Left out: the one under the mouse. */
  display?: Display;
  /** What the page is to show, sent before anybody sees the window. */
  notice?: Name;
  payload?: NoticePayload<Name>;
  /** Settles when the page has drawn it; the window waits for that, but not long. */
  drawn?: Promise<unknown>;
  /** False for a window that must not take the keyboard. */
  focus?: boolean;
}

export interface ProgramWindows {
  /** The window of that kind, while it can be spoken to. */
  live(kind: WindowKind): ProgramWindow | undefined;
  /** The same, made on the spot when it is missing. */
  open(kind: WindowKind): Promise<ProgramWindow | undefined>;
  /**
   * Sends, waits until it is drawn, and shows. False when there is no window, or when it was hidden or revealed
   * anew meanwhile.
   */
  reveal<Name extends NoticeName>(kind: WindowKind, what: Reveal<Name>): Promise<boolean>;
  /** Hides it, and makes whatever was about to show it stale. */
  hide(kind: WindowKind): void;
  /** A paste has emptied it: on Linux a fresh one takes its place. */
  refreshAfterPaste(kind: WindowKind): void;
  /** Pinned, it stays above the others when the user goes on elsewhere. */
  keepOpen(kind: WindowKind, pinned: boolean): void;
  displays: {
    cursor(): Point;
    underCursor(): Display;
    /** That of a place on the screen as the system tells it: in physical pixels, on macOS in points. */
    at(place: Point): Display;
    byId(id: number | undefined): Display | undefined;
    matching(bounds: Rectangle): Display;
    primary(): Display;
  };
}
