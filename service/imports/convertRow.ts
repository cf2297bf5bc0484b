import { MAX_TRIGGER_KEY_LENGTH } from '#shared/activationModes.ts';
import { codePoints, escapeHtml } from '#shared/text.ts';
import { plainText } from '../plainText.ts';
import { checkSnippet, type SnippetFields, snippetFields } from '../snippets/snippetFields.ts';
import type { FoundRow } from './readSnippetFile.ts';

export type Reason =
  | 'triggerHasWhitespace'
  | 'triggerTooLong'
  | 'triggerNotTypeable'
  | 'triggerMissing'
  | 'valueEmpty'
  | 'valuePlaceholderOnly'
  | 'valueNotText'
  | 'valueTooLong'
  | 'choicesInvalid'
  | 'other';

export type Converted = { fields: SnippetFields; folder: string } | { label: string; reason: Reason };

const CLIPBOARD =
  '<span label="Clipboard contents" data-placeholder="clipboard-contents" class="placeholder-token">Clipboard contents</span>';

const fieldName = (text: string) => text.trim().replace(/[^\p{L}\p{M}\p{N}_.-]+/gu, '_') || 'text';

/**
 * Other programs' placeholders that this one has too; a caret position has no counterpart and goes.
 * No pattern may look for its end more than once: a file can hold megabytes without one.
 */
const PLACEHOLDERS: [RegExp, string | ((...groups: string[]) => string)][] = [
  [/%clipboard|\{clipboard\}|\{\{clipboard\}\}/gi, CLIPBOARD],
  [/%\||\{cursor\}|\$\|\$/gi, ''],
  [/%fill(?:text|area)?:(?:name=)?([^%:]+)(?::[^%]*)?%/gi, (_, name) => `[#${fieldName(name!)}#]`],
  [
    /\{form(?:text|paragraph):([^{}]*)\}/gi,
    (all, settings) => {
      const name = /name=([^;]+)/i.exec(settings!)?.[1];
      return name ? `[#${fieldName(name)}#]` : all!;
    },
  ],
  [/\[\[([\w -]+)\]\]/g, (_, name) => `[#${fieldName(name!)}#]`],
];

const withOwnPlaceholders = (html: string) =>
  PLACEHOLDERS.reduce(
    (text, [pattern, by]) => text.replace(pattern, typeof by === 'string' ? () => by : by),
    html,
  );

/** Nothing but one placeholder that has no counterpart here. */
const isForeignPlaceholder = (text: string) =>
  /^(\{\{[^{}]*\}\}|\{[a-z][^{}]*\}|%[a-z]+:[^%]*%)$/i.test(text.trim());

const paragraphs = (text: string) =>
  text
    .split(/\r\n|\r|\n/)
    .map((line) => `<p>${escapeHtml(line)}</p>`)
    .join('');

const splitTrigger = (trigger: string) => {
  const [, prefix = '', word = ''] = /^([^\p{L}\p{N}\p{M}_]*)(.*)$/su.exec(trigger) ?? [];
  // Signs inside a key can't be typed as part of it.
  return { prefix: prefix || null, key: word.replace(/[^\p{L}\p{N}\p{M}_]/gu, '') };
};

const triggerFault = (trigger: string, key: string): Reason | null => {
  if (!trigger) return 'triggerMissing';
  if (/\s/.test(trigger)) return 'triggerHasWhitespace';
  if (!key) return 'triggerNotTypeable';
  return codePoints(key).length > MAX_TRIGGER_KEY_LENGTH ? 'triggerTooLong' : null;
};

const valueFault = (value: unknown, text: string): Reason | null => {
  if (typeof value === 'object' && value !== null) return 'valueNotText';
  if (!text.trim()) return 'valueEmpty';
  return isForeignPlaceholder(text) ? 'valuePlaceholderOnly' : null;
};

const readChoices = (text: string): unknown => {
  try {
    return text ? JSON.parse(text) : null;
  } catch {
    return 'unreadable';
  }
};

const nameFor = (name: unknown, text: string, key: string) => {
  const wanted = (typeof name === 'string' && name.trim()) || text.trim().split('\n', 1)[0]!;
  const short = codePoints(wanted).slice(0, 60).join('').trim();
  return short.length < 2 ? `Snippet ${key}` : short;
};

export const convertRow = ({ trigger: found, value, name, html, own }: FoundRow): Converted => {
  const trigger = typeof found === 'string' || typeof found === 'number' ? String(found).trim() : '';
  const raw = value == null ? '' : String(value);
  const readable = html ? plainText(raw) : raw;
  const { prefix, key } = splitTrigger(trigger);
  const refuse = (reason: Reason) => ({ label: trigger || nameFor(name, readable, ''), reason });

  const fault =
    triggerFault(trigger, key) ?? valueFault(value, html && /<img/i.test(raw) ? 'image' : readable);
  if (fault) return refuse(fault);

  const isText = !own || own.type === 'text';
  const fields = snippetFields.safeParse({
    name: nameFor(name, readable, key),
    key,
    prefix,
    type: own?.type || 'text',
    value: own ? raw : withOwnPlaceholders(html ? raw : paragraphs(raw)),
    theme: own?.theme || null,
    language: own?.language || null,
    tabSize: Number(own?.tabSize) || null,
    variableChoices: isText && own ? readChoices(own.choices) : null,
  });
  if (!fields.success)
    return refuse(fields.error.issues[0]?.path[0] === 'variableChoices' ? 'choicesInvalid' : 'other');
  try {
    checkSnippet(fields.data);
  } catch {
    return refuse('valueTooLong');
  }
  return { fields: fields.data, folder: own?.folder ?? '' };
};
