/** Files of matches: triggers with what replaces them, and variables that the texts may use. */
import { doubleBraces, type Variables, variablesOf } from '../content/doubleBraces.ts';
import { markdownToHtml } from '../content/markdown.ts';
import type { FoundRow } from './foundRow.ts';
import { perTrigger } from './tree.ts';

type Match = Record<string, unknown>;

const isRecord = (value: unknown): value is Match =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const rowsOfMatch = (match: Match, globals: Variables): FoundRow[] => {
  const { replace, html, markdown, form, form_fields, image_path, regex, label, vars } = match;
  const variables = Array.isArray(vars) ? new Map([...globals, ...variablesOf(vars)]) : globals;
  const isMarkdown = typeof markdown === 'string';
  return perTrigger({
    trigger: match.triggers ?? match.trigger ?? regex,
    name: label,
    value: replace ?? html ?? (isMarkdown ? markdownToHtml(markdown) : markdown) ?? form,
    html: replace == null && (html != null || isMarkdown),
    dialect: doubleBraces(variables, replace == null && form != null ? (form_fields ?? {}) : undefined),
    fault:
      regex != null
        ? { reason: 'triggerIsPattern' }
        : image_path != null
          ? { reason: 'valueNotText' }
          : undefined,
  });
};

/** Null for a file of another kind. */
export const rowsOfMatches = (file: unknown): FoundRow[] | null => {
  if (!isRecord(file) || !Array.isArray(file.matches)) return null;
  const globals = variablesOf(file.global_vars);
  return file.matches.filter(isRecord).flatMap((match) => rowsOfMatch(match, globals));
};
