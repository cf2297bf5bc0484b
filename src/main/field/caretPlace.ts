import { logger } from '#main/log.ts';
import type { ScreenRect } from '#main/ports/foregroundWindow.ts';
import type { AccessibleTree, AtspiNodeRef } from '../ports/linux/accessibleTree.ts';
import { caretRectFromExtents, isWithin, USUAL_HEIGHT } from './caretRectFromExtents.ts';

const log = logger('contextEngineLinux');

const isGtk4 = (toolkit: string) => toolkit === 'GTK';
const SAME = 0.02;
const SCREEN_CORNER = { x: 0, y: 0 };
const wholeScale = (ratio: number) => Math.max(1, Math.round(ratio));

const sameRect = (a: ScreenRect, b: ScreenRect) =>
  a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;

interface Windows {
  toolkit: string;
  /** The window with the keyboard, as its application sees it and as the X server does. */
  its: ScreenRect | null;
  real: ScreenRect | null;
}

/**
 * On a scaled desktop applications count in units of their own, and GTK 4 always counts from its window's corner. The X
 * server knows how large that window is, and where it stands.
 */
export const onScreen = (place: ScreenRect, { toolkit, its, real }: Windows): ScreenRect | null => {
  const fromWindow = isGtk4(toolkit);
  const unknown = fromWindow ? null : place;
  if (!its || !real || its.width <= 0 || its.height <= 0) return unknown;
  const [across, down] = [real.width / its.width, real.height / its.height];
  // These two measure their window without its frame. The others know whole scales only.
  const isExact = fromWindow || toolkit === 'Qt';
  const scale = isExact ? across : wholeScale(across);
  const isSameWindow = isExact ? Math.abs(down / across - 1) < SAME : wholeScale(down) === scale;
  if (!isSameWindow) return unknown;
  const from = isExact ? its : SCREEN_CORNER;
  const to = isExact ? real : SCREEN_CORNER;
  return {
    x: Math.round(to.x + (place.x - from.x) * scale),
    y: Math.round(to.y + (place.y - from.y) * scale),
    width: Math.round(place.width * scale),
    height: Math.round(place.height * scale),
  };
};

interface Caret {
  element: AtspiNodeRef;
  offset: number;
  toolkit: string;
  /** The window in front. */
  window: ScreenRect | null;
  /** Takes the start of the field where no character tells its place. */
  mayGuess: boolean;
}

/** Where the caret stands on the screen. "refused": the application tells, but not the truth. */
export const caretPlace = async (
  tree: AccessibleTree,
  { element, offset, toolkit, window, mayGuess }: Caret,
): Promise<ScreenRect | 'refused' | null> => {
  const from = isGtk4(toolkit) ? 'window' : 'screen';
  const characterAt = async (at: number) => {
    const box = at >= 0 ? await tree.characterBox(element, at, from) : null;
    if (!box || (box.height <= 0 && box.width <= 0)) return null;
    // Kate's characters have no height.
    return box.height > 0 ? box : { ...box, height: USUAL_HEIGHT };
  };
  const at = await characterAt(offset);
  const character = at ?? (await characterAt(offset - 1));
  if (!character && offset > 0 && !mayGuess) return null;
  const extents = { at, before: at ? null : character, element: await tree.box(element) };
  const told = caretRectFromExtents(extents);
  if (!told) return null;

  const caret = onScreen(told, { toolkit, its: await tree.windowBox(element.dest), real: window });
  if (!caret) return 'refused';
  if (!window || window.width <= 0 || window.height <= 0) return caret;
  const { x, y, width, height } = window;
  if (!isWithin(caret, window)) {
    const place = `caret (${caret.x},${caret.y}) outside the active window (${x},${y} ${width}×${height})`;
    log.info(`${place} — relative coordinates not trusted; window anchor takes over`);
    return 'refused';
  }
  if ((x === 0 && y === 0) || !character || from === 'window') return caret;
  // Some windows tell where the caret stands in them as if it were the screen.
  const inWindow = await tree.characterBox(element, at ? offset : offset - 1, 'window');
  if (!inWindow || !sameRect(inWindow, character)) return caret;
  log.info('screen/window extents identical (window not at origin) — lying frame; window anchor takes over');
  return 'refused';
};
