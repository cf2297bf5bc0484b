import type { ExpansionStyle, VariableChoice } from '#shared/records.ts';
import type { Chord } from './chords.ts';
import type { PatternConditions } from './patternConditions.ts';

/** A snippet as it is handed in for matching. */
export interface SnippetRow {
  id: number;
  key: string;
  prefix?: string | null;
  value: string;
  type: string;
  name: string;
  team_id: number | null;
  company_id: number | null;
  teamName: string | null;
  variableChoices?: VariableChoice[] | null;
}

/** A snippet as it travels from the match to the firing. */
export interface MatchEntry extends Omit<SnippetRow, 'key' | 'prefix'> {
  variableChoices: VariableChoice[] | null;
  /** What was typed for it, where that isn't looked up. */
  key?: string;
}

export interface TriggerPattern {
  id: string;
  kind: 'raw' | 'prefix' | 'suffix' | 'word' | 'shortcut';
  affix?: string;
  body?: string;
  fireMode?: ExpansionStyle;
  boundary?: boolean;
  /** Absent: an upper-case letter in the trigger makes it so. */
  caseSensitive?: boolean;
  enabled?: boolean;
  chord?: Chord;
  when?: PatternConditions;
}

/** What the user types to fire a snippet. */
export const triggerLiteral = ({ prefix, key }: { prefix?: string | null; key: string }): string =>
  `${prefix ?? ''}${key}`;

/** Field by field: this runs for every snippet at every change, and a spread takes ten times as long. */
export const matchEntry = (row: SnippetRow): MatchEntry => ({
  id: row.id,
  value: row.value,
  type: row.type,
  name: row.name,
  team_id: row.team_id,
  company_id: row.company_id,
  teamName: row.teamName,
  variableChoices: row.variableChoices ?? null,
});

/** The text that a pattern waits for; empty when nothing typed can fire it. */
export const patternText = ({ kind, affix = '', body = '' }: TriggerPattern): string => {
  switch (kind) {
    case 'raw':
      return body || affix;
    case 'prefix':
      return affix + body;
    case 'suffix':
      return body + affix;
    case 'word':
      return body;
    default:
      return '';
  }
};
