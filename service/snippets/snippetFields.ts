import { z } from 'zod';
import { MAX_TRIGGER_KEY_LENGTH } from '#shared/activationModes.ts';
import { withoutPictures } from '#shared/snippet/withoutPictures.ts';
import { textBetween } from '../http/readBody.ts';
import { plainText } from '../plainText.ts';
import { invalid } from '../problem.ts';

const SNIPPET_TYPES = ['text', 'code', 'terminal'] as const;
export type SnippetType = (typeof SNIPPET_TYPES)[number];

const MAX_VALUE_LENGTH = 100_000;
/** Twenty times the longest text. Every program in a team reads through it at each start. */
const MAX_MARKUP_LENGTH = 2_000_000;
const MAX_LENGTH = 10_000_000;

const choices = z
  .array(
    z.object({
      name: z.string().min(1).max(128),
      options: z
        .array(z.object({ label: z.string().min(1).max(160), html: z.string().max(20_000) }))
        .min(1)
        .max(30),
    }),
  )
  .max(20)
  .nullable();

const setting = z.string().max(100).nullable();

export const snippetFields = z.object({
  name: textBetween('The name', 2, 70),
  key: z.string({ error: 'Enter an abbreviation.' }).regex(/^[\p{L}\p{N}\p{M}_]{1,70}$/u, {
    error: 'An abbreviation has 1 to 70 letters, digits or "_".',
  }),
  prefix: z
    .string()
    .regex(/^[^\p{L}\p{N}\p{M}_\s]{0,8}$/u, {
      error: 'A prefix has at most 8 symbols, no letters and no spaces.',
    })
    .nullish()
    .transform((prefix) => prefix || null),
  type: z.enum(SNIPPET_TYPES),
  value: z.string({ error: 'Enter the text of the snippet.' }),
  theme: setting.default(null),
  language: setting.default(null),
  tabSize: z.number().int().min(1).max(16).nullable().default(null),
  variableChoices: choices.optional(),
  resource_folders_ids: z.array(z.number().int().positive()).max(1).nullable().default(null),
});

export type SnippetFields = z.output<typeof snippetFields>;

type Content = Pick<SnippetFields, 'value' | 'variableChoices'>;

const lengthsOf = ({ value, variableChoices }: Content) => {
  const options = variableChoices?.flatMap((choice) => choice.options.map(({ html }) => html)) ?? [];
  const all = [value, ...options].join('');
  return { all: all.length, markup: withoutPictures(all).length };
};

/** What was saved before there were limits may stay as it is, and shrink. */
export const checkLength = (content: Content, saved?: Content): void => {
  const { all, markup } = lengthsOf(content);
  if (markup <= MAX_MARKUP_LENGTH && all <= MAX_LENGTH) return;
  const before = saved ? lengthsOf(saved) : { all: 0, markup: 0 };
  if (markup > MAX_MARKUP_LENGTH && markup > before.markup)
    throw invalid('This text has too much formatting. Please insert it without.');
  if (all > MAX_LENGTH && all > before.all) throw invalid('The pictures in this snippet are too large.');
};

/** The rules that need more than one field, or what was saved before: its key may be longer than a new one. */
export const checkSnippet = (fields: SnippetFields, saved?: Content & { key: string }): void => {
  const { key, type, value } = fields;
  if (key !== saved?.key && [...key].length > MAX_TRIGGER_KEY_LENGTH)
    throw invalid(`Keep the abbreviation under ${MAX_TRIGGER_KEY_LENGTH} characters.`);
  checkLength(fields, saved);
  if (value.length > MAX_VALUE_LENGTH && (type !== 'text' || plainText(value).length > MAX_VALUE_LENGTH))
    throw invalid(`A snippet holds at most ${MAX_VALUE_LENGTH.toLocaleString('en-US')} characters.`);
};
