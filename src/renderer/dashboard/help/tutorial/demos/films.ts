/** What the tutorial's little films show, and when. */

export interface Film<Picture> {
  frames: readonly { at: number; picture: Picture }[];
  /** After how many ms the film may begin anew. */
  length: number;
}

const CHARACTER_MS = 100;
const EXPAND_PAUSE_MS = 600;
/** So long the word waits for the hotkey, which has to be read. */
const HOTKEY_PAUSE_MS = 1600;
const FLASH_MS = 700;
const HOLD_MS = 2200;
const LOOP_PAUSE_MS = 550;
const CONTRAST_LEAD_IN_MS = 400;
const CONTRAST_HOLD_MS = 1800;
const CONTRAST_GAP_MS = 600;

export interface TypingPicture {
  typed: string;
  expanded: boolean;
  flash: boolean;
}

/** Typed from `start` on, then expanded. */
const typing = (word: string, start: number, pause = EXPAND_PAUSE_MS) => {
  const characters = [...word];
  const end = start + characters.length * CHARACTER_MS;
  const shown = { typed: word, expanded: true, flash: true };
  return {
    frames: [
      ...characters.map((_, index) => ({
        at: start + (index + 1) * CHARACTER_MS,
        picture: { typed: characters.slice(0, index + 1).join(''), expanded: false, flash: false },
      })),
      { at: end + pause, picture: shown },
      { at: end + pause + FLASH_MS, picture: { ...shown, flash: false } },
    ],
    expandsAt: end + pause,
  };
};

const NOTHING_TYPED: TypingPicture = { typed: '', expanded: false, flash: false };

export const singleFilm = (word: string, byHotkey = false): Film<TypingPicture> => {
  const { frames, expandsAt } = typing(word, 0, byHotkey ? HOTKEY_PAUSE_MS : EXPAND_PAUSE_MS);
  return {
    frames: [{ at: 0, picture: NOTHING_TYPED }, ...frames],
    length: expandsAt + HOLD_MS + LOOP_PAUSE_MS,
  };
};

export interface ContrastPicture extends TypingPicture {
  withPrefix: boolean;
}

/** The same snippet, first with its prefix and then without. */
export const contrastFilm = (literal: string, word: string): Film<ContrastPicture> => {
  const prefixed = typing(literal, CONTRAST_LEAD_IN_MS);
  const switchAt = prefixed.expandsAt + CONTRAST_HOLD_MS;
  const bare = typing(word, switchAt + CONTRAST_GAP_MS);
  const as =
    (withPrefix: boolean) =>
    ({ at, picture }: Film<TypingPicture>['frames'][number]) => ({ at, picture: { ...picture, withPrefix } });
  return {
    frames: [
      ...[{ at: 0, picture: NOTHING_TYPED }, ...prefixed.frames].map(as(true)),
      ...[{ at: switchAt, picture: NOTHING_TYPED }, ...bare.frames].map(as(false)),
    ],
    length: bare.expandsAt + HOLD_MS + LOOP_PAUSE_MS,
  };
};

const FIRST_ROW_MS = 420;
const ROW_MS = 400;
const ROWS_HOLD_MS = 1700;

/** How many rows of a file have been read. */
export const importFilm = (rows: number): Film<number> => ({
  frames: [
    { at: 0, picture: 0 },
    ...Array.from({ length: rows }, (_, index) => ({
      at: FIRST_ROW_MS + index * ROW_MS,
      picture: index + 1,
    })),
  ],
  length: FIRST_ROW_MS + rows * ROW_MS + ROWS_HOLD_MS + FIRST_ROW_MS,
});

const RIGHT_TO_LEFT = /[\u0590-\u08ff]/;
export const isRightToLeft = (word: string): boolean => RIGHT_TO_LEFT.test(word);
