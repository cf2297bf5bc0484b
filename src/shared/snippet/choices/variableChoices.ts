/** Choice lists: fill-in fields with fixed options. What one may hold, and how stored ones are read. */
import type { VariableChoice } from '#shared/records.ts';
import { nfc } from '#shared/text.ts';
import { extractDynamicVariableNames, variableNameKey } from '../dynamicVariables.ts';
import { FIELD_NAME_CHARACTERS } from '../fillInFields.ts';
import { CHOICE_LIMITS } from './choiceLimits.ts';
import { parseFragment } from './htmlFragment.ts';

export type ChoiceFault =
  | 'tooLarge'
  | 'notJson'
  | 'notArray'
  | 'tooManyChoices'
  | 'choiceNotObject'
  | 'invalidName'
  | 'duplicateName'
  | 'noOptions'
  | 'tooManyOptions'
  | 'optionNotObject'
  | 'invalidLabel'
  | 'duplicateLabel'
  | 'invalidContent'
  | 'contentTooLong'
  | 'variableInsideOption';

export type ChoiceValidation =
  { ok: true; value: VariableChoice[] | null } | { ok: false; reason: ChoiceFault };

type ChoiceOption = VariableChoice['options'][number];

class Refused extends Error {
  readonly reason: ChoiceFault;
  constructor(reason: ChoiceFault) {
    super(reason);
    this.reason = reason;
  }
}
const refuseIf = (fault: boolean, reason: ChoiceFault) => {
  if (fault) throw new Refused(reason);
};

const NAME = new RegExp(`^[${FIELD_NAME_CHARACTERS}]+$`, 'u');
const MAX_INPUT = 2 * CHOICE_LIMITS.jsonMax;

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const own = (record: Record<string, unknown>, field: string): unknown =>
  Object.hasOwn(record, field) ? record[field] : undefined;
const textOf = (value: unknown): string => (typeof value === 'string' ? nfc(value) : '');

const parsed = (text: string): unknown => {
  refuseIf(text.length > MAX_INPUT, 'tooLarge');
  try {
    return JSON.parse(text);
  } catch {
    throw new Refused('notJson');
  }
};

const jsonOf = (value: unknown): string => {
  try {
    return JSON.stringify(value);
  } catch {
    throw new Refused('notJson');
  }
};

const checkedOption = (option: unknown, labels: Set<string>): ChoiceOption => {
  if (!isRecord(option)) throw new Refused('optionNotObject');
  const label = textOf(own(option, 'label')).replace(/\s+/g, ' ').trim();
  refuseIf(!label || [...label].length > CHOICE_LIMITS.labelMax, 'invalidLabel');
  refuseIf(labels.has(label.toLowerCase()), 'duplicateLabel');
  labels.add(label.toLowerCase());
  const html = own(option, 'html') ?? '';
  if (typeof html !== 'string') throw new Refused('invalidContent');
  const isTooLong = () => (parseFragment(html).textContent ?? '').length > CHOICE_LIMITS.textMax;
  refuseIf(html.length > CHOICE_LIMITS.htmlMax || isTooLong(), 'contentTooLong');
  refuseIf(extractDynamicVariableNames(html).length > 0, 'variableInsideOption');
  return { label, html };
};

const checkedChoice = (choice: unknown, names: Set<string>): VariableChoice => {
  if (!isRecord(choice)) throw new Refused('choiceNotObject');
  const name = textOf(own(choice, 'name')).trim();
  refuseIf(!NAME.test(name) || [...name].length > CHOICE_LIMITS.nameMax, 'invalidName');
  refuseIf(names.has(name), 'duplicateName');
  names.add(name);
  const options = own(choice, 'options');
  if (!Array.isArray(options) || options.length === 0) throw new Refused('noOptions');
  refuseIf(options.length > CHOICE_LIMITS.maxOptions, 'tooManyOptions');
  const labels = new Set<string>();
  return { name, options: options.map((option) => checkedOption(option, labels)) };
};

const checkedChoices = (input: unknown): VariableChoice[] | null => {
  if (input === null || input === undefined || input === '') return null;
  const list = typeof input === 'string' ? parsed(input) : input;
  if (!Array.isArray(list)) throw new Refused('notArray');
  if (list.length === 0) return null;
  refuseIf(list.length > CHOICE_LIMITS.maxChoices, 'tooManyChoices');
  refuseIf(typeof input !== 'string' && jsonOf(list).length > MAX_INPUT, 'tooLarge');
  const names = new Set<string>();
  const choices = list.map((choice) => checkedChoice(choice, names));
  refuseIf(jsonOf(choices).length > CHOICE_LIMITS.jsonMax, 'tooLarge');
  return choices;
};

/** A list or its JSON text; the first fault found is the one told. */
export const validateVariableChoices = (input: unknown): ChoiceValidation => {
  try {
    return { ok: true, value: checkedChoices(input) };
  } catch (error) {
    if (error instanceof Refused) return { ok: false, reason: error.reason };
    throw error;
  }
};

const listIn = (stored: unknown): unknown[] => {
  try {
    const list: unknown = typeof stored === 'string' ? JSON.parse(stored) : stored;
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
};

/** What is usable of a stored snippet's lists: a broken one doesn't cost the others. */
export const readVariableChoices = (stored: unknown): VariableChoice[] => {
  const list = listIn(stored);
  const whole = validateVariableChoices(list);
  if (whole.ok) return whole.value ?? [];
  const usable = list.slice(0, CHOICE_LIMITS.maxChoices).flatMap((choice) => {
    const checked = validateVariableChoices([choice]);
    return checked.ok ? (checked.value ?? []) : [];
  });
  return [...choiceDefinitionsByKey(usable).values()];
};

export type ChoiceDefinitions = ReadonlyMap<string, VariableChoice>;

/** By the key of the field that each belongs to; the first of two equal ones counts. */
export const choiceDefinitionsByKey = (
  choices: readonly VariableChoice[] | null,
): Map<string, VariableChoice> => {
  const byKey = new Map<string, VariableChoice>();
  for (const choice of choices ?? []) {
    const key = variableNameKey(choice.name);
    if (!byKey.has(key)) byKey.set(key, choice);
  }
  return byKey;
};

/** What may be typed as the name of a field. */
export const sanitizeChoiceName = (text: string): string => text.replace(/[^\p{L}\p{M}\p{N}_.-]/gu, '');
