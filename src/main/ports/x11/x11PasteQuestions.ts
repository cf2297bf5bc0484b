/**
 * Where nothing is selected in a field, a browser first looks at the clipboard itself: for the formats, the text, and the
 * formats again. Then the page asks many times, and for the text late. It may be busy or halted at any moment, and would
 * paste whatever lies there by then. A page that wants the text without that look asks for formats nine times before, or
 * for HTML; browsers built on Qt never look, and have another name for the text.
 */
const MOST_FORMATS_BEFORE_LOOK = 4;
/** One of them is the answer to a new clipboard. The address bar asks once more, and no page follows. */
const FORMATS_BEFORE_PAGE = 2;
/** How often a page asks for them at least, before it gets the text and behind it. */
const FORMATS_OF_PAGE = { before: 9, after: 3 };

/** "other": HTML, or a text by another name than a look goes by. */
export type Wanted = 'formats' | 'text' | 'other';

/** What one application has asked of the clipboard for one paste, and got. `asksTwice`: it is known to be a browser. */
export const pasteQuestions = (asksTwice = false) => {
  const formats = { before: 0, after: 0 };
  let texts = 0;
  let beforeLastText = 0;
  let mayLook = false;
  const isLook = () =>
    texts === 1 &&
    mayLook &&
    (asksTwice || formats.after > 0) &&
    formats.before > 0 &&
    formats.before <= MOST_FORMATS_BEFORE_LOOK;

  return {
    add(wanted: Wanted) {
      if (wanted !== 'formats') {
        beforeLastText = texts === 0 ? formats.before : formats.after;
        texts += 1;
        mayLook = wanted === 'text';
        formats.after = 0;
      } else if (texts === 0) formats.before += 1;
      else formats.after += 1;
    },
    texts: () => texts,
    /** The last question was not for the text. */
    asksAgain: () => texts > 0 && formats.after > 0,
    /** The page has the text, and would drop it if the clipboard changed before its last questions. */
    isHalfway: () => beforeLastText >= FORMATS_OF_PAGE.before && formats.after < FORMATS_OF_PAGE.after,
    /** A browser has looked, and the page has no text yet. */
    isLook,
    /** The page hasn't asked for anything, either. */
    isPageSilent: () => isLook() && formats.after === 1 && formats.before <= FORMATS_BEFORE_PAGE,
  };
};
