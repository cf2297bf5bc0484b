import type { ZodType } from 'zod';
import type { TextKey } from '#shared/translationTable.ts';

/** What is wrong with a field: its first broken rule, as a text's key with its values. */
export interface FieldError {
  key: TextKey;
  values?: { min?: number; max?: number; count?: number };
}
export type FieldErrors<Field extends string> = Partial<Record<Field, FieldError>>;

/** Keeps its line: a message that comes as a field is left must not move what is being clicked. */
export const NO_MESSAGE = ' ';

/** A rule's message, for the schema of a form. */
export const says = (key: TextKey): string => key;

/** What is wrong by the schema's rules, whose messages come from `says`. */
export const brokenFields = <Values>(schema: ZodType<unknown, Values>, values: Values) => {
  const errors: FieldErrors<keyof Values & string> = {};
  for (const issue of schema.safeParse(values).error?.issues ?? []) {
    const name = issue.path[0] as keyof Values & string;
    // Some texts call either of them "count".
    const limits = {
      ...(issue.code === 'too_small' && { min: Number(issue.minimum), count: Number(issue.minimum) }),
      ...(issue.code === 'too_big' && { max: Number(issue.maximum), count: Number(issue.maximum) }),
    };
    errors[name] ??= { key: issue.message as TextKey, values: limits };
  }
  return errors;
};
