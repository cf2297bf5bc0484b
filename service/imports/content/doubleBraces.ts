/** Placeholders of match files: "{{name}}" stands for a variable of the match or of the file. */
import { strftimeDate } from './dates.ts';
import { choicePart, type Dialect, fieldPart, readPlaceholders, type Surroundings } from './dialect.ts';
import { type ChoiceOption, NoCounterpart, type Part } from './parts.ts';

interface Variable {
  name?: unknown;
  type?: unknown;
  params?: unknown;
  inject_vars?: unknown;
}

export type Variables = ReadonlyMap<string, Variable>;

type Settings = Record<string, unknown>;

const settingsOf = (value: unknown): Settings =>
  typeof value === 'object' && value !== null ? (value as Settings) : {};

const textOf = (value: unknown): string => (typeof value === 'object' ? '' : String(value ?? ''));

export const variablesOf = (...lists: unknown[]): Variables =>
  new Map(
    lists
      .flatMap((list) => (Array.isArray(list) ? list : []))
      .map(settingsOf)
      // Only says that the file's own is meant.
      .filter(({ type }) => type !== 'global')
      .map((variable) => [textOf(variable.name), variable]),
  );

const PLACEHOLDER =
  /\{\{\s{0,9}([\p{L}\p{N}_-]{1,99})(?:\.([\p{L}\p{N}_-]{1,99}))?\s{0,9}\}\}|\$\|\$|\\([{}])\\\3/gu;
const FIELD = /\[\[\s{0,9}([^[\]{}\n]{1,99}?)\s{0,9}\]\]/g;

const SECONDS_A_DAY = 86_400;
/** A variable that stands for itself would never end. */
const MAX_LEVELS = 10;

const holdsVariable = (text: string): boolean => {
  const start = text.indexOf('{{');
  return start >= 0 && text.indexOf('}}', start + 2) >= 0;
};

/** A list, or a text with one option a line. */
const optionsOf = (values: unknown): (string | ChoiceOption)[] => {
  const list = Array.isArray(values)
    ? values
    : textOf(values)
        .split(/\r?\n/)
        .filter((line) => line.trim());
  if (!list.length || list.some((value) => holdsVariable(textOf(value))))
    throw new NoCounterpart('choice of variables');
  return list.map((value) => {
    const { id, label } = settingsOf(value);
    if (typeof value !== 'object') return textOf(value);
    return { label: textOf(label ?? id), text: textOf(id ?? label) };
  });
};

const formField = (name: string, fields: unknown, around: Surroundings): Part => {
  const { type, values } = settingsOf(settingsOf(fields)[name]);
  return type === 'choice' || type === 'list'
    ? choicePart(name, optionsOf(values), around)
    : fieldPart(name, around);
};

/** `fields` are those of a form, whose text has "[[name]]" where they belong. */
export const doubleBraces = (variables: Variables, fields?: unknown): Dialect => {
  const partOf = (variable: Variable, inner: string | undefined, around: Surroundings, level: number) => {
    const params = settingsOf(variable.params);
    const type = textOf(variable.type);
    switch (type) {
      case 'echo': {
        const text = textOf(params.echo);
        return textOf(variable.inject_vars) === 'false' ? text : withVariables(text, around, level);
      }
      case 'date': {
        const seconds = Number(textOf(params.offset) || 0);
        return strftimeDate(textOf(params.format), seconds / SECONDS_A_DAY);
      }
      case 'clipboard':
        return { token: 'clipboard-contents' } as const;
      case 'choice':
        return choicePart(textOf(variable.name), optionsOf(params.values), around);
      case 'form':
        if (!inner) throw new NoCounterpart(type);
        return formField(inner, params.fields, around);
      case 'match':
        return around.snippet(textOf(params.trigger));
      default:
        throw new NoCounterpart(type || 'variable');
    }
  };

  const withVariables = (text: string, around: Surroundings, level = 0): Part[] => {
    if (level > MAX_LEVELS) throw new NoCounterpart('variable within itself');
    return readPlaceholders(text, PLACEHOLDER, around, ([all, name, inner, brace]) => {
      if (brace) return brace + brace;
      if (!name) return all === '$|$' ? [] : null;
      const variable = variables.get(name);
      return variable ? partOf(variable, inner, around, level + 1) : null;
    });
  };

  if (fields === undefined) return withVariables;
  return (text, around) =>
    readPlaceholders(text, FIELD, around, ([, name]) => formField(name!, fields, around)).flatMap((part) =>
      typeof part === 'string' ? withVariables(part, around) : [part],
    );
};
