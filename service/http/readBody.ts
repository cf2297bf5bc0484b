import { z } from 'zod';
import { codePoints } from '#shared/text.ts';
import { invalid } from '../problem.ts';

/** Checks what came in. Fields that the schema doesn't name are dropped: windows send whole records back. */
export const readBody = <Schema extends z.ZodType>(schema: Schema, body: unknown): z.output<Schema> => {
  const result = schema.safeParse(body ?? {}, {
    error: ({ path }) =>
      path?.length ? `The field "${path.join('.')}" is missing or not valid.` : 'The request is not valid.',
  });
  if (!result.success) throw invalid(result.error.issues[0]!.message);
  return result.data;
};

/** What a caller changes. Whatever it doesn't send stays: a default belongs to what is new. */
export const readChange = <Schema extends z.ZodObject>(
  schema: Schema,
  body: unknown,
): Partial<z.output<Schema>> => {
  const given = Object.entries(readBody(schema.partial(), body));
  const sent = (body ?? {}) as Record<string, unknown>;
  return Object.fromEntries(given.filter(([name]) => sent[name] !== undefined)) as Partial<z.output<Schema>>;
};

export const textBetween = (label: string, min: number, max: number) => {
  const error = `${label} must have ${min} to ${max} characters.`;
  return z.string({ error }).refine(
    (text) => {
      // As the forms count: an emoji is one.
      const length = text.length > 2 * max ? text.length : codePoints(text).length;
      return length >= min && length <= max;
    },
    { error },
  );
};

/** As generous as the forms, with letters of any alphabet. */
export const emailAddress = z
  .string({ error: 'Enter your e-mail address.' })
  .trim()
  .toLowerCase()
  .max(320, { error: 'This e-mail address is too long.' })
  .pipe(z.email({ pattern: z.regexes.unicodeEmail, error: 'Enter a valid e-mail address.' }));
