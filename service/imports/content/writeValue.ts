/** The stored form of an imported text: plain where that keeps every sign, else the editor's HTML. */
import { CHOICE_LIMITS } from '#shared/snippet/choices/choiceLimits.ts';
import { writtenText } from '#shared/snippet/writtenBlanks.ts';
import {
  type ChoiceOption,
  ENGLISH_NAMES,
  NoCounterpart,
  type Part,
  type PlaceholderNames,
} from './parts.ts';

export interface WrittenValue {
  type: 'text' | 'code';
  value: string;
  variableChoices: { name: string; options: { label: string; html: string }[] }[] | null;
}

const atomHtml = (part: Exclude<Part, string | { key: string }>, names: PlaceholderNames): string => {
  if ('html' in part) return part.html;
  if ('field' in part) return `[#${part.field}#]`;
  if ('choice' in part) return `[#${part.choice}#]`;
  const label = names[part.token];
  const format = part.format ? ` data-format="${part.format}"` : '';
  return `<span label="${label}"${format} data-placeholder="${part.token}" class="placeholder-token">${label}</span>`;
};

/** The text is written as a whole, since a space beside a placeholder is at no edge. */
const inlineHtml = (parts: readonly Part[], names: PlaceholderNames): string => {
  const atoms: string[] = [];
  const text = parts.map((part) => {
    if (typeof part === 'string') return part.replaceAll('\0', '');
    atoms.push('key' in part ? '' : atomHtml(part, names));
    return '\0';
  });
  return writtenText(text.join('')).replace(/\0/g, () => atoms.shift()!);
};

const keyBlock = (key: 'tab' | 'enter', names: PlaceholderNames) => {
  const kind = `${key}-key-block`;
  return `<div label="${names[kind]}" data-placeholder="${kind}" class="placeholder-block">${names[kind]}</div>`;
};

const isInParagraph = (html: string) => html.lastIndexOf('<p') > html.lastIndexOf('</p>');

const isKey = (part: Part) => typeof part === 'object' && 'key' in part;

/** Keys stand between paragraphs. */
const asHtml = (parts: readonly Part[], names: PlaceholderNames): string => {
  const isMarkup = parts.some((part) => typeof part === 'object' && 'html' in part);
  let html = '';
  let start = 0;
  const closeParagraph = (end: number) => {
    const piece = inlineHtml(parts.slice(start, end), names);
    html += isMarkup || !piece ? piece : `<p>${piece}</p>`;
  };
  parts.forEach((part, index) => {
    if (!isKey(part)) return;
    closeParagraph(index);
    const block = keyBlock((part as { key: 'tab' }).key, names);
    html += isMarkup && isInParagraph(html) ? `</p>${block}<p>` : block;
    start = index + 1;
  });
  closeParagraph(parts.length);
  return /^\s*</.test(html) ? html : `<p>${html}</p>`;
};

const asPlain = (parts: readonly Part[]): string | null => {
  const pieces: string[] = [];
  for (const part of parts) {
    if (typeof part === 'string') pieces.push(part);
    else if ('field' in part) pieces.push(`[#${part.field}#]`);
    else if ('choice' in part) pieces.push(`[#${part.choice}#]`);
    else return null;
  }
  const text = pieces.join('').replace(/\r\n?/g, '\n');
  // These would be pressed as keys.
  return /\[(?:TAB|ENTER)\]/.test(text) ? null : text;
};

/** What the list of a choice shows: one line, and no two alike. */
const labelsOf = (options: readonly ChoiceOption[]): string[] => {
  const taken = new Set<string>();
  return options.map(({ label, text }) => {
    const line = (label || text).replace(/\s+/g, ' ').trim().normalize('NFC') || '–';
    const short = [...line].slice(0, CHOICE_LIMITS.labelMax).join('').trim();
    let unique = short;
    for (let count = 2; taken.has(unique.toLowerCase()); count += 1)
      unique = `${[...short].slice(0, CHOICE_LIMITS.labelMax - 5).join('')} (${count})`;
    taken.add(unique.toLowerCase());
    return unique;
  });
};

const choicesOf = (parts: readonly Part[]): WrittenValue['variableChoices'] => {
  const choices = new Map<string, { name: string; options: { label: string; html: string }[] }>();
  for (const part of parts) {
    if (typeof part === 'string' || !('choice' in part) || choices.has(part.choice)) continue;
    if (part.options.length > CHOICE_LIMITS.maxOptions)
      throw new NoCounterpart(`${part.options.length} choices`);
    const labels = labelsOf(part.options);
    choices.set(part.choice, {
      name: part.choice,
      options: part.options.map(({ text }, index) => ({
        label: labels[index]!,
        html: text ? `<p>${writtenText(text)}</p>` : '',
      })),
    });
  }
  if (choices.size > CHOICE_LIMITS.maxChoices) throw new NoCounterpart(`${choices.size} lists of choices`);
  return choices.size ? [...choices.values()] : null;
};

export const writeValue = (parts: readonly Part[], names = ENGLISH_NAMES): WrittenValue => {
  const variableChoices = choicesOf(parts);
  const plain = asPlain(parts);
  if (plain !== null && !/^\s*</.test(plain)) return { type: 'text', value: plain, variableChoices };
  // Whole pages and templates keep their lines only as code; a text that begins with "<" is taken for markup.
  if (plain?.trimEnd().includes('\n') && !variableChoices)
    return { type: 'code', value: plain, variableChoices };
  return { type: 'text', value: asHtml(parts, names), variableChoices };
};
