/** A snippet with fields, as the form that the user fills in: its fields in order, and the text around them. */
import { tandrivelDateLocaleFromMain } from '#renderer/snippets/editor/dateExamples.ts';
import type { NoticePayload } from '#shared/messages.ts';
import type { VariableChoice } from '#shared/records.ts';
import {
  type ChoiceDefinitions,
  choiceDefinitionsByKey,
  readVariableChoices,
} from '#shared/snippet/choices/variableChoices.ts';
import {
  type FillValues,
  pickTandrivelDateValues,
  tandrivelChipValue,
  tandrivelDateFillValues,
} from '#shared/snippet/dateChips.ts';
import { extractDynamicVariableNames, variableNameKey } from '#shared/snippet/dynamicVariables.ts';
import { escapeMarkup } from '#shared/snippet/escapeMarkup.ts';
import { replacePlaceholders, withEmptyLines } from '#shared/snippet/placeholderSpans.ts';
import type { Translate } from '#shared/translate.ts';

export type FillInRequest = NoticePayload<'ReplacementWindowRequest'>;

export interface FillInField {
  key: string;
  /** The field's name as the snippet writes it. */
  name: string;
  choice?: VariableChoice;
}

export interface FillInForm {
  request: FillInRequest;
  type: string;
  /** The snippet's text with everything filled in but the fields. */
  template: string;
  fields: FillInField[];
  choices: ChoiceDefinitions;
}

export interface Answers {
  /** What was typed, by the field's key. */
  values: Readonly<Record<string, string>>;
  /** Which option was picked. */
  picks: Readonly<Record<string, number | null>>;
}

/** An entry for each field: one may be called "constructor", which every object answers by itself. */
export const noAnswers = ({ fields }: Pick<FillInForm, 'fields'>): Answers => ({
  values: Object.fromEntries(fields.map(({ key }) => [key, ''])),
  picks: Object.fromEntries(fields.map(({ key }) => [key, null])),
});

interface Person {
  fullName?: string;
  email?: string;
}

/** The dates are those of the main process: they have to agree with a paste without fields. */
const fillValues = (request: FillInRequest, { fullName, email }: Person, t: Translate): FillValues => {
  const now = new Date();
  return {
    ...tandrivelDateFillValues(now, tandrivelDateLocaleFromMain().locale),
    ...pickTandrivelDateValues(request.tandrivelFillValues),
    'am-pm': t(now.getHours() >= 12 ? 'common.pm' : 'common.am'),
    'date-time': now.toLocaleString(),
    'time-date-24h': now.toLocaleString('en-GB', {
      day: '2-digit',
      month: '2-digit',
      year: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
      hourCycle: 'h23',
    }),
    'full-name': escapeMarkup(fullName ?? ''),
    email: escapeMarkup(email ?? ''),
  };
};

/** The clipboard is read at the paste, not before. */
const fill = (html: string, values: FillValues): string =>
  replacePlaceholders(withEmptyLines(html), (slug, tag) =>
    slug === 'clipboard-contents' ? null : (tandrivelChipValue(values, slug, tag) ?? ''),
  );

export const fillInFormOf = (request: FillInRequest, person: Person, t: Translate): FillInForm => {
  const { value = '', type = 'text', variableChoices } = request.resource;
  const values = fillValues(request, person, t);
  const filled = (html: string) => (type === 'text' ? fill(html, values) : html);

  const stored = choiceDefinitionsByKey(readVariableChoices(variableChoices));
  // An object has its whole numbers first, in their order, as fields are numbered.
  const names = Object.fromEntries(
    extractDynamicVariableNames(value).map((name) => [variableNameKey(name), name]),
  );
  const fields = Object.entries(names).map(([key, name]): FillInField => {
    const choice = stored.get(key);
    if (!choice) return { key, name };
    const options = choice.options.map(({ label, html }) => ({ label, html: filled(html) }));
    return { key, name, choice: { name: choice.name, options } };
  });
  return {
    request,
    type,
    template: filled(value),
    fields,
    choices: new Map(fields.flatMap(({ key, choice }) => (choice ? [[key, choice] as const] : []))),
  };
};
