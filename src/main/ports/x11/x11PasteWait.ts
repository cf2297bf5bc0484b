/** How long one paste is waited for, and the keys that were typed behind it. All times are in milliseconds. */

/** The next snippet would take this one's place on the clipboard: an application that is late gets more time. */
export const GIVE_UP_MS = 800;
/** A page that is busy would paste whatever lies on the clipboard when it asks. */
const PAGE_GIVES_UP_MS = 5000;
const PAGE_PAUSES_MS = 1000;
/** Expansions elsewhere don't wait for ever for one that hangs. */
export const HANGS_MS = 10_000;
/** A busy browser has asked once, and would find the next snippet, or none, when it asks again. */
const AGAIN_MS = 400;
/** Keys need not wait for longer where an application is awake and asks for nothing. */
const AWAKE_MS = 250;
/** Between the clipboard's answer and the text in the field. */
export const SETTLES_MS = 20;
/** Browsers ask twice for the text. One that was slow to ask may be as slow to ask again. */
const SLOWNESS = 2;
/** An application that hung is quick again, so its slowness counts only up to this. */
const MOST_SETTLES_MS = 1500;

/** What is known at one moment after the keys that paste. */
export interface PasteMoment {
  sinceKeys: number;
  /** Since the application is known to have read the keys; 0 as long as it isn't. */
  awakeFor: number;
  /** Since it last got what it had asked for. */
  sinceAnswer: number;
  /** How often it has got the text, and how often it asked for the one before. */
  texts: number;
  textsBefore: number;
  /** By its slowest answer so far. */
  settlesMs: number;
  /** A browser has looked, and the page has no text yet. */
  isLook: boolean;
  /** The application has just given a sign of life, behind which it may go on asking. */
  asksOn: boolean;
  /** A page is to ask, and hasn't. */
  isPageSilent: boolean;
  /** The application has ended, or closed the window. */
  isGone: boolean;
}

/** After an answer that came so late. */
export const settlesAfter = (settlesMs: number, answeredAfterMs: number): number =>
  Math.max(settlesMs, Math.min(SLOWNESS * answeredAfterMs, MOST_SETTLES_MS));

const quietMs = ({ isLook, asksOn, texts, textsBefore, settlesMs }: PasteMoment) => {
  if (isLook || asksOn) return Math.max(settlesMs, PAGE_PAUSES_MS);
  return texts < textsBefore ? Math.max(settlesMs, AGAIN_MS) : settlesMs;
};

/** The application has its text, or nobody waits for it any longer. */
export const isPasteOver = (moment: PasteMoment): boolean => {
  const { sinceKeys, awakeFor, sinceAnswer, texts, isPageSilent, isGone } = moment;
  if (isPageSilent) return sinceKeys >= PAGE_GIVES_UP_MS || isGone;
  if (texts > 0) return sinceAnswer >= quietMs(moment);
  return awakeFor >= GIVE_UP_MS || sinceKeys >= HANGS_MS || isGone;
};

/** Where nobody asks for the text, and for a page, which takes them up behind it. */
export const mayKeysGoOn = ({ texts, isLook, awakeFor }: PasteMoment): boolean =>
  (texts === 0 || isLook) && awakeFor >= AWAKE_MS;
