import { isOwnExport, OWN_FORMAT } from '#shared/snippet/importFile.ts';
import type { FoundRow, SnippetFile } from './foundRow.ts';
import { rowsOfMatches } from './matchFile.ts';
import { readOwnExport, readTable } from './tableFile.ts';
import { rowsIn } from './tree.ts';
import { readXml } from './xmlFile.ts';
import { readYaml } from './yamlFile.ts';

const readJson = (text: string): FoundRow[] => {
  const file: unknown = JSON.parse(text);
  return rowsOfMatches(file) ?? rowsIn(file);
};

/** Comments may stand above the first entry. */
const firstLine = (text: string): string => {
  for (let at = 0; at < text.length; ) {
    const end = text.indexOf('\n', at);
    const line = text.slice(at, end < 0 ? undefined : end).trim();
    if (line && !line.startsWith('#')) return line;
    if (end < 0) break;
    at = end + 1;
  }
  return '';
};

const YAML_LINE = /^(?:---|%YAML|(?:-[ \t]+)?["']?\w{1,99}["']?[ \t]{0,9}:(?:\s|$))/;

const READERS: [format: string, looksRight: (text: string) => boolean, read: (text: string) => FoundRow[]][] =
  [
    [OWN_FORMAT, isOwnExport, readOwnExport],
    ['json', (text) => /^[[{]/.test(text), readJson],
    ['plist', (text) => /^<[\s\S]{0,500}<plist/i.test(text), readXml],
    ['xml', (text) => text.startsWith('<'), readXml],
    ['yaml', (text) => YAML_LINE.test(firstLine(text)), readYaml],
    ['csv', (text) => !/^[[{<]/.test(text), readTable],
  ];

/** A mark of the encoding, and the line by which some programs tell spreadsheets what stands between the cells. */
const BEFORE_TEXT = /^\uFEFF?(?:sep=.\r?\n)?/i;

/** Null when nothing in the file looks like a snippet with a trigger. */
export const readSnippetFile = (content: string): SnippetFile | null => {
  const text = content.replace(BEFORE_TEXT, '');
  const start = text.trimStart();
  for (const [format, looksRight, read] of READERS) {
    if (!looksRight(start)) continue;
    try {
      const rows = read(format === 'yaml' ? text : start);
      if (rows.some(({ trigger }) => trigger != null && trigger !== '')) return { format, rows };
    } catch {
      // Not this format after all.
    }
  }
  return null;
};
