import { MAX_TRIGGER_KEY_LENGTH } from '#shared/activationModes.ts';
import { PREFIX_MAX_LENGTH, stripToBareKey } from '#shared/snippet/triggerRules.ts';
import { codePoints } from '#shared/text.ts';
import { plainText } from '../plainText.ts';
import { checkLength, checkSnippet, type SnippetFields, snippetFields } from '../snippets/snippetFields.ts';
import { NoCounterpart, type Part, type PlaceholderNames } from './content/parts.ts';
import { writeValue } from './content/writeValue.ts';
import type { FoundRow } from './formats/foundRow.ts';
import type { Reason } from './reasons.ts';

export interface ConvertedRow {
  fields: SnippetFields;
  folder: string;
  /** The trigger as the file has it. */
  written: string;
}
export interface RefusedRow {
  label: string;
  reason: Reason;
}

/** Reads the placeholders of a row's text. */
export type PartsOf = (row: FoundRow, text: string) => Part[];

/** Signs inside a key can't be typed as part of it. */
export const splitTrigger = (trigger: string) => {
  const [, prefix = '', word = ''] = /^([^\p{L}\p{N}\p{M}_]*)(.*)$/su.exec(trigger) ?? [];
  return {
    prefix: [...prefix].slice(0, PREFIX_MAX_LENGTH).join('') || null,
    key: stripToBareKey(word),
  };
};

const triggerFault = (trigger: string, key: string): Reason | null => {
  if (!trigger) return 'triggerMissing';
  if (/\s/.test(trigger)) return 'triggerHasWhitespace';
  if (!key) return 'triggerNotTypeable';
  return codePoints(key).length > MAX_TRIGGER_KEY_LENGTH ? 'triggerTooLong' : null;
};

/** Nothing but one placeholder that has no counterpart here. Each begins with its name: "{{< … >}}" is a text. */
const isForeignPlaceholder = (text: string) =>
  text.length < 500 &&
  /^(?:\{\{\s{0,9}[\p{L}\p{N}_][^{}]*\}\}|\{[a-z]{2,20}\b[^{}]*\}|%[a-z]+:[^%]*%|(?:%[a-z][-/.:, ]*)+)$/iu.test(
    text.trim(),
  );

/** The name or the first line of the text. */
const titleOf = (name: unknown, text: string) => {
  const wanted = (typeof name === 'string' && name.trim()) || text.trim().split(/[\r\n]/, 1)[0]!;
  return codePoints(wanted.slice(0, 300)).slice(0, 70).join('').trim();
};

const nameFor = (name: unknown, text: string, key: string) => {
  const title = titleOf(name, text);
  return codePoints(title).length < 2 ? `Snippet ${key}` : title;
};

const readChoices = (text: string): unknown => {
  try {
    return text ? JSON.parse(text) : null;
  } catch {
    return 'unreadable';
  }
};

const isShortEnough = (fields: SnippetFields) => {
  try {
    checkLength(fields);
    return true;
  } catch {
    return false;
  }
};

/** A row of our own export was a snippet before: it comes back as it was, by no other rules than those. */
const convertOwn = ({ trigger, value, name, own }: FoundRow & { own: object }): ConvertedRow | RefusedRow => {
  const { type, folder, theme, language, tabSize, choices } = own as NonNullable<FoundRow['own']>;
  const { prefix, key } = splitTrigger(String(trigger));
  const fields = snippetFields.safeParse({
    name,
    key,
    prefix,
    type: type || 'text',
    value,
    theme: theme || null,
    language: language || null,
    tabSize: Number(tabSize) || null,
    variableChoices: type === 'text' ? readChoices(choices) : null,
  });
  if (fields.success && isShortEnough(fields.data))
    return { fields: fields.data, folder, written: String(trigger) };
  if (fields.success) return { label: String(trigger || name), reason: 'valueTooLong' };
  const isChoice = fields.error.issues[0]?.path[0] === 'variableChoices';
  return { label: String(trigger || name), reason: isChoice ? 'choicesInvalid' : 'other' };
};

export const convertRow = (
  row: FoundRow,
  partsOf: PartsOf,
  names?: PlaceholderNames,
): ConvertedRow | RefusedRow => {
  if (row.own) return convertOwn(row as FoundRow & { own: object });
  const written =
    typeof row.trigger === 'string' || typeof row.trigger === 'number' ? String(row.trigger) : '';
  const trigger = written.trim();
  const raw = row.value == null || typeof row.value === 'object' ? '' : String(row.value);
  const readable = row.html ? plainText(raw) : raw;
  const { prefix, key } = splitTrigger(trigger);
  const refuse = (reason: Reason, what?: string): RefusedRow => {
    const label = trigger.slice(0, 80) || titleOf(row.name, readable);
    return { label: what ? `${label} (${what.slice(0, 60)})` : label, reason };
  };

  if (row.fault?.reason === 'triggerIsPattern')
    return { label: titleOf(row.name, trigger), reason: 'triggerIsPattern' };
  const fault = triggerFault(trigger, key);
  if (fault) return refuse(fault);
  if (row.fault) return refuse(row.fault.reason, row.fault.what);
  if (typeof row.value === 'object' && row.value !== null) return refuse('valueNotText');
  // A no-break space is something to type.
  if (/^[ \t\r\n]*$/.test(readable) && !/<img/i.test(raw)) return refuse('valueEmpty');

  try {
    const parts = partsOf(row, raw);
    const only = parts.length === 1 && parts[0];
    if (typeof only === 'string' && isForeignPlaceholder(only)) return refuse('valuePlaceholderOnly');
    const content = writeValue(parts, names);
    const text = isForeignPlaceholder(readable) ? plainText(content.value) : readable;
    const fields = snippetFields.safeParse({
      name: nameFor(row.name, text, key),
      key,
      prefix,
      ...content,
    });
    if (!fields.success) return refuse('other');
    checkSnippet(fields.data);
    return { fields: fields.data, folder: '', written: trigger };
  } catch (error) {
    if (error instanceof NoCounterpart) return refuse('valueNoCounterpart', error.what);
    return refuse('valueTooLong');
  }
};
