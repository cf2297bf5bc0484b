/** Sizes that the popup's page draws by and the main process places its window by, in points. */
export const SHADOW_BLEED = 24;
export const FOOTER_HEIGHT = 28;
export const ROW_HEIGHT = 44;
export const CARD_INSET = 10;
export const RECALL_LINE_HEIGHT = 18;
export const CARD_WIDTH = 360;
export const POPUP_WIDTH = CARD_WIDTH + 2 * SHADOW_BLEED;

/** The height of the window, its transparent margin included. */
export const popupHeight = (rows: number, kind: 'suggest' | 'recall' | 'offer'): number =>
  (kind === 'offer' ? 1 : rows) * ROW_HEIGHT +
  (kind === 'recall' ? RECALL_LINE_HEIGHT : 0) +
  FOOTER_HEIGHT +
  2 * (CARD_INSET + SHADOW_BLEED);
