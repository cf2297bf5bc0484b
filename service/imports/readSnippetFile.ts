import { parse as parseCsv } from 'csv-parse/sync';
import { DomHandler, DomUtils, Parser } from 'htmlparser2';
import { parse as parseYaml } from 'yaml';

/** A row as the file has it: nothing is checked yet. */
export interface FoundRow {
  trigger: unknown;
  value: unknown;
  name: unknown;
  /** True when `value` may hold markup. */
  html: boolean;
  /** The remaining columns of this program's own export. */
  own?: { type: string; folder: string; theme: string; language: string; tabSize: string; choices: string };
}

interface SnippetFile {
  format: string;
  rows: FoundRow[];
}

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
  'form',
];
const NAMES = ['label', 'name', 'title', 'description'];

type Fields = Map<string, unknown>;

const fieldsOf = (entry: object): Fields =>
  new Map(Object.entries(entry).map(([name, value]) => [name.toLowerCase().replace(/[\s_-]/g, ''), value]));

const first = (fields: Fields, names: readonly string[]) => names.find((name) => fields.get(name) != null);

const rowOf = (fields: Fields): FoundRow | null => {
  const trigger = first(fields, TRIGGERS);
  const value = first(fields, VALUES);
  if (!trigger && !value) return null;
  const name = first(fields, NAMES);
  return {
    trigger: trigger && fields.get(trigger),
    value: value && fields.get(value),
    name: name && fields.get(name),
    html: value === 'html',
  };
};

/** Files nest their snippets in groups of every kind; a snippet is whatever has a trigger or a text. */
const rowsIn = (node: unknown): FoundRow[] => {
  if (Array.isArray(node)) return node.flatMap(rowsIn);
  if (typeof node !== 'object' || node === null) return [];
  const row = rowOf(fieldsOf(node));
  if (!row || (row.trigger == null && typeof row.value === 'object'))
    return Object.values(node).flatMap(rowsIn);
  // One text under several triggers is several snippets.
  return Array.isArray(row.trigger) ? row.trigger.map((trigger) => ({ ...row, trigger })) : [row];
};

/** Parsers pay dearly for each level: a few megabytes of open brackets would take all memory. */
const MAX_LEVELS = 1000;
const tooDeep = () => new Error('Nested too deeply.');

class ShallowHandler extends DomHandler {
  override onopentag(name: string, attributes: Record<string, string>) {
    if (this.tagStack.length > MAX_LEVELS) throw tooDeep();
    super.onopentag(name, attributes);
  }
}

type Node = DomHandler['root']['children'][number];

const elements = (nodes: readonly Node[]) => nodes.filter(DomUtils.isTag);

/** Property lists pair each key with the element after it; other XML names its elements. */
const readElement = (element: ReturnType<typeof elements>[number]): unknown => {
  const children = elements(element.children);
  if (element.name === 'array') return children.map(readElement);
  if (!children.length) return DomUtils.textContent(element);
  if (element.name === 'dict')
    return Object.fromEntries(
      children.flatMap((child, index) =>
        child.name === 'key' && children[index + 1]
          ? [[DomUtils.textContent(child), readElement(children[index + 1]!)]]
          : [],
      ),
    );
  const names = new Set(children.map(({ name }) => name));
  return names.size === children.length
    ? Object.fromEntries(children.map((child) => [child.name, readElement(child)]))
    : children.map(readElement);
};

const readXml = (text: string): unknown => {
  const options = { xmlMode: true, decodeEntities: true };
  const handler = new ShallowHandler(null, options);
  new Parser(handler, options).end(text);
  return elements(handler.root.children).map(readElement);
};

const readYaml = (text: string): unknown => {
  if (text.includes('- '.repeat(MAX_LEVELS))) throw tooDeep();
  let level = 0;
  for (const [sign] of text.matchAll(/[[\]{}]/g)) {
    level = Math.max(level + (sign === '[' || sign === '{' ? 1 : -1), 0);
    if (level > MAX_LEVELS) throw tooDeep();
  }
  return parseYaml(text);
};

const OWN_COLUMNS = ['prefix', 'key', 'name', 'type', 'value'];

const readTable = (text: string): FoundRow[] => {
  const firstLine = text.slice(0, text.indexOf('\n') + 1 || undefined);
  const delimiter = ['\t', ';', ','].find((sign) => firstLine.includes(sign)) ?? ',';
  const [head = [], ...body] = parseCsv(text, {
    bom: true,
    delimiter,
    relax_column_count: true,
    relax_quotes: true,
    skip_empty_lines: true,
  }) as string[][];
  const columns = head.map((name) => name.trim().toLowerCase());
  const cells = (line: string[]) =>
    fieldsOf(Object.fromEntries(columns.map((name, index) => [name, line[index]])));

  if (OWN_COLUMNS.every((name) => columns.includes(name)))
    return body.map((line) => {
      const fields = cells(line);
      const text = (name: string) => String(fields.get(name) ?? '');
      return {
        trigger: text('prefix') + text('key'),
        value: text('value'),
        name: text('name'),
        html: text('type') === 'text',
        own: {
          type: text('type'),
          folder: text('folder'),
          theme: text('theme'),
          language: text('language'),
          tabSize: text('tabsize'),
          choices: text('choices'),
        },
      };
    });
  if (columns.some((name) => TRIGGERS.includes(name)))
    return body.flatMap((line) => rowOf(cells(line)) ?? []);
  // Without a header: the trigger, its text and perhaps a name. Running text has spaces where triggers stand.
  const lines = [head, ...body];
  if (head.length < 2 || lines.some(([trigger = '']) => /\s/.test(trigger.trim()))) return [];
  return lines.map(([trigger, value, name]) => ({ trigger, value, name, html: false }));
};

const READERS: [format: string, looksRight: (text: string) => boolean, read: (text: string) => FoundRow[]][] =
  [
    ['json', (text) => /^[[{]/.test(text), (text) => rowsIn(JSON.parse(text))],
    ['plist', (text) => /^<[\s\S]{0,500}<plist/i.test(text), (text) => rowsIn(readXml(text))],
    ['xml', (text) => text.startsWith('<'), (text) => rowsIn(readXml(text))],
    ['yaml', (text) => /^[ \t-]*\w+:(\s|$)/m.test(text), (text) => rowsIn(readYaml(text))],
    ['csv', (text) => !/^[[{<]/.test(text), readTable],
  ];

/** Null when nothing in the file looks like a snippet with a trigger. */
export const readSnippetFile = (content: string): SnippetFile | null => {
  const text = content.replace(/^\uFEFF/, '').trim();
  for (const [format, looksRight, read] of READERS) {
    if (!looksRight(text)) continue;
    try {
      const rows = read(text);
      if (rows.some(({ trigger }) => trigger != null && trigger !== '')) return { format, rows };
    } catch {
      // Not this format after all.
    }
  }
  return null;
};
