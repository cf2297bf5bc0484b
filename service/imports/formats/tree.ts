/** Snippets in files that nest them in groups of every kind, under names of every kind. */
import { braceCommands } from '../content/braceCommands.ts';
import type { Dialect } from '../content/dialect.ts';
import { percentMacros } from '../content/percentMacros.ts';
import type { FoundRow } from './foundRow.ts';

/** How other programs call the same things, the richest first. */
const TRIGGERS = ['trigger', 'triggers', 'abbreviation', 'abbr', 'shortcut', 'keyword', 'key'];
const VALUES = [
  'html',
  'replace',
  'plaintext',
  'text',
  'content',
  'value',
  'phrase',
  'expansion',
  'snippet',
  'body',
];
const NAMES = ['label', 'name', 'title', 'description'];

export type Fields = Map<string, unknown>;

export const fieldsOf = (entries: Iterable<readonly [string, unknown]>): Fields =>
  new Map([...entries].map(([name, value]) => [name.toLowerCase().replace(/[\s_-]/g, ''), value]));

const first = (fields: Fields, names: readonly string[]) => names.find((name) => fields.get(name) != null);

const isOneOf = (names: readonly string[]) => (heading: string) =>
  first(fieldsOf([[heading, heading]]), names) !== undefined;
export const isTrigger = isOneOf(TRIGGERS);
export const isText = isOneOf(VALUES);
export const isTriggerOrName = isOneOf([...TRIGGERS, ...NAMES]);

const both = (one: Dialect, other: Dialect): Dialect => {
  return (text, around) =>
    one(text, around).flatMap((part) => {
      if (typeof part === 'string') return other(part, around);
      return 'html' in part ? other(part.html, around) : [part];
    });
};

/** For files that don't say which program has written them. */
export const anyDialect = both(percentMacros({ strict: false }), braceCommands({ strict: false }));
export const percentDialect = both(percentMacros({ strict: true }), braceCommands({ strict: false }));
const braceDialect = braceCommands({ strict: true });

const SCRIPTS: Record<string, string> = { 2: 'AppleScript', 3: 'shell', 4: 'JavaScript' };

const dialectOf = (fields: Fields): Dialect => {
  if (fields.has('abbreviation') && fields.has('plaintext')) return percentDialect;
  return fields.has('shortcut') && fields.has('name') ? braceDialect : anyDialect;
};

export const rowOf = (fields: Fields): FoundRow | null => {
  const trigger = first(fields, TRIGGERS);
  const values = fields.get('type') === 'text' ? VALUES.slice(1) : VALUES;
  const value = first(fields, values) ?? first(fields, VALUES);
  if (!trigger && !value) return null;
  const name = first(fields, NAMES);
  const script = fields.has('plaintext') && SCRIPTS[String(fields.get('snippettype'))];
  return {
    trigger: trigger && fields.get(trigger),
    value: value && fields.get(value),
    name: name && fields.get(name),
    html: value === 'html',
    dialect: dialectOf(fields),
    fault: script ? { reason: 'valueNoCounterpart', what: script } : undefined,
  };
};

/** One text under several triggers is several snippets. */
export const perTrigger = (row: FoundRow): FoundRow[] =>
  Array.isArray(row.trigger) ? row.trigger.map((trigger) => ({ ...row, trigger })) : [row];

/** A snippet is whatever has a trigger or a text. */
export const rowsIn = (root: unknown): FoundRow[] => {
  const rows: FoundRow[] = [];
  const visit = (node: unknown) => {
    if (typeof node !== 'object' || node === null) return;
    const row = Array.isArray(node) ? null : rowOf(fieldsOf(Object.entries(node)));
    if (!row || (row.trigger == null && typeof row.value === 'object')) Object.values(node).forEach(visit);
    else rows.push(...perTrigger(row));
  };
  visit(root);
  return rows;
};
