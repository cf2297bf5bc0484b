import { parseAllDocuments } from 'yaml';
import { type FoundRow, plainDialect } from './foundRow.ts';
import { MAX_LEVELS, tooDeep } from './levels.ts';
import { rowsOfMatches } from './matchFile.ts';
import { rowsIn } from './tree.ts';

const checkLevels = (text: string) => {
  if (text.includes('- '.repeat(MAX_LEVELS))) throw tooDeep();
  let level = 0;
  for (const [sign] of text.matchAll(/[[\]{}]/g)) {
    level = Math.max(level + (sign === '[' || sign === '{' ? 1 : -1), 0);
    if (level > MAX_LEVELS) throw tooDeep();
  }
};

/** Every value is a text as it stands: "007" and "yes" are what somebody wants to type. */
const parse = (text: string): { values: unknown[]; isBroken: boolean } => {
  const documents = parseAllDocuments(text, {
    schema: 'failsafe',
    uniqueKeys: false,
    strict: false,
    prettyErrors: false,
    logLevel: 'silent',
  });
  const list = Array.isArray(documents) ? documents : [];
  return {
    isBroken: list.some(({ errors }) => errors.length > 0),
    values: list.map((document) => (document.errors.length ? null : document.toJS())),
  };
};

const rowsOfValue = (value: unknown) => rowsOfMatches(value) ?? rowsIn(value);

/** One entry that can't be read costs itself, never the file. */
const readPieces = (text: string): FoundRow[] => {
  const start = /^([ \t]*)-[ \t]+["']?(?:triggers?|regex|replace|label)["']?[ \t]*:/m.exec(text);
  if (!start) return [];
  const entries = text.split(new RegExp(`^(?=${start[1]}-[ \\t])`, 'm'));
  const matches: unknown[] = [];
  const variables: unknown[] = [];
  const broken: FoundRow[] = [];
  for (const entry of entries.slice(text.startsWith(`${start[1]}-`) ? 0 : 1)) {
    // A heading such as "matches:" ends the entry before it.
    const own = entry.replace(/^\w+:[ \t]*$[\s\S]*/m, '');
    const { values, isBroken } = parse(own);
    const [value] = values.flat();
    if (!isBroken && typeof value === 'object' && value !== null)
      ('type' in value && !('trigger' in value) ? variables : matches).push(value);
    else {
      const [, trigger = own.trim().slice(0, 40)] =
        /(?:triggers?|regex)["']?[ \t]*:[ \t]*(.*)/.exec(own) ?? [];
      broken.push({
        trigger,
        value: own,
        name: null,
        html: false,
        dialect: plainDialect,
        fault: { reason: 'other' },
      });
    }
  }
  return [...(rowsOfMatches({ matches, global_vars: variables }) ?? []), ...broken];
};

export const readYaml = (text: string): FoundRow[] => {
  checkLevels(text);
  const { values, isBroken } = parse(text);
  return isBroken ? readPieces(text) : values.flatMap(rowsOfValue);
};
