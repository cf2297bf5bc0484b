/** What another program's text is made of, in the terms of this one. */
export type Part =
  | string
  /** Markup of the file itself. */
  | { html: string }
  | { field: string }
  | { choice: string; options: readonly ChoiceOption[] }
  | { token: Token; format?: DateForm }
  | { key: 'tab' | 'enter' };

export interface ChoiceOption {
  label: string;
  text: string;
}

export type DateForm = 'medium' | 'long' | 'full' | 'iso';

/** Placeholders with the name that the editor shows. */
export const TOKENS = {
  'clipboard-contents': 'Clipboard contents',
  'date-time': 'Date & Time',
  'time-date-24h': 'Date & Time (24h)',
  'am-pm': 'AM / PM',
  'full-name': 'Account full name',
  email: 'Your email',
  today: "Today's Date",
  tomorrow: 'Tomorrow',
  'date-plus-7': 'In 7 days',
  'date-plus-30': 'In 30 days',
} as const;
export type Token = keyof typeof TOKENS;

/** What the editor shows, by kind: in the language of the program's user where that says so, else in English. */
export type PlaceholderNames = Readonly<Record<string, string>>;
export const ENGLISH_NAMES: PlaceholderNames = {
  ...TOKENS,
  'tab-key-block': '→ Tab Key',
  'enter-key-block': '⏎ Enter',
};

/** The text asks for something that this program can't do. Says what, in the words of the file. */
export class NoCounterpart extends Error {
  readonly what: string;
  constructor(what: string) {
    super(`No counterpart for ${what}.`);
    this.what = what;
  }
}

/** A name that a fill-in field may have. */
export const fieldName = (text: string): string =>
  text
    .trim()
    .normalize('NFC')
    .replace(/[^\p{L}\p{M}\p{N}_.-]+/gu, '_')
    .slice(0, 60) || 'text';
