/** How other programs write placeholders into their texts. */
import { plainText } from '../../plainText.ts';
import { type ChoiceOption, fieldName, type Part } from './parts.ts';

export interface Surroundings {
  /** The text is markup: what is not a placeholder stays as it stands. */
  html: boolean;
  /** The text of another snippet of the same file. */
  snippet(trigger: string): Part[];
  /** Fields without a name of their own get one each. */
  unnamed(): string;
}

export type Dialect = (text: string, around: Surroundings) => Part[];

/** Finds the placeholders; `read` answers null for one that is only text. The pattern must not look for its end twice. */
export const readPlaceholders = (
  text: string,
  pattern: RegExp,
  { html }: Surroundings,
  read: (match: RegExpMatchArray) => Part | readonly Part[] | null,
): Part[] => {
  const literal = (from: number, to?: number) => {
    const piece = text.slice(from, to);
    return piece ? [html ? { html: piece } : piece] : [];
  };
  const parts: Part[] = [];
  let start = 0;
  for (const match of text.matchAll(pattern)) {
    const found = read(match);
    if (found === null) continue;
    parts.push(...literal(start, match.index), ...(Array.isArray(found) ? found : [found as Part]));
    start = match.index + match[0].length;
  }
  return [...parts, ...literal(start)];
};

/** Settings such as "Yes; No; default=Maybe; name=answer". */
export const readSettings = (text: string, sign: ';' | ':', { html }: Surroundings) => {
  const loose: string[] = [];
  const named = new Map<string, string>();
  /** What a menu offers: the one that is picked at first stands in its place. */
  const options = new Set<string>();
  for (const piece of (html ? plainText(text) : text).split(sign)) {
    const [, name, value = ''] = /^\s*(\w+)\s*=(.*)$/s.exec(piece) ?? [];
    if (name) named.set(name.toLowerCase(), value.trim());
    else if (piece.trim()) loose.push(piece.trim());
    if (!name || name.toLowerCase() === 'default') options.add((name ? value : piece).trim());
  }
  return { loose, named, options: [...options].filter(Boolean) };
};

export const fieldPart = (name: string | undefined, { unnamed }: Surroundings): Part => ({
  field: name ? fieldName(name) : unnamed(),
});

export const choicePart = (
  name: string | undefined,
  options: readonly (string | ChoiceOption)[],
  around: Surroundings,
): Part => ({
  choice: name ? fieldName(name) : around.unnamed(),
  options: options.map((option) => (typeof option === 'string' ? { label: option, text: option } : option)),
});

const KEYS = new Map([
  ['tab', 'tab'],
  ['enter', 'enter'],
  ['return', 'enter'],
] as const);

export const keyPart = (name: string): Part | null => {
  const key = KEYS.get(name.trim().toLowerCase() as 'tab');
  return key ? { key } : null;
};
