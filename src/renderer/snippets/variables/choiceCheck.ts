/** Says while a choice list is written what is wrong with it. */
import type { VariableChoice } from '#shared/records.ts';
import { isEmptyOptionHtml } from '#shared/snippet/choices/applyChoices.ts';
import { type ChoiceFault, validateVariableChoices } from '#shared/snippet/choices/variableChoices.ts';
import { variableNameKey } from '#shared/snippet/dynamicVariables.ts';
import type { TextKey } from '#shared/translationTable.ts';

type Fault = ChoiceFault | 'usedByReplacement';

export interface ChoiceSurroundings {
  /** Keys of the snippet's other lists. */
  takenNames: ReadonlySet<string>;
  /** Keys of its plain fields; they don't count for a list that is there already. */
  replacementNames: ReadonlySet<string>;
  isNew: boolean;
}

export type ChoiceCheck =
  { choice: VariableChoice; fault?: undefined } | { choice?: undefined; fault: Fault };

const TEXTS: Partial<Record<Fault, TextKey>> = {
  invalidName: 'manageResources.choiceErrorName',
  duplicateName: 'manageResources.choiceErrorNameTaken',
  usedByReplacement: 'manageResources.choiceErrorUsedByReplacement',
  noOptions: 'manageResources.choiceErrorNoOptions',
  invalidLabel: 'manageResources.choiceErrorLabel',
  duplicateLabel: 'manageResources.choiceErrorLabelTaken',
  variableInsideOption: 'manageResources.choiceErrorVariableInside',
  contentTooLong: 'manageResources.choiceErrorTooLong',
  tooLarge: 'manageResources.choiceErrorTooLong',
  tooManyOptions: 'manageResources.choiceErrorTooManyOptions',
};
export const faultText = (fault: Fault): TextKey => TEXTS[fault] ?? 'manageResources.choiceErrorGeneric';

export const isNameTaken = (fault: Fault | undefined): boolean =>
  fault === 'duplicateName' || fault === 'usedByReplacement';

export const checkChoice = (
  { name, options }: VariableChoice,
  { takenNames, replacementNames, isNew }: ChoiceSurroundings,
): ChoiceCheck => {
  const key = variableNameKey(name).trim();
  if (key && takenNames.has(key)) return { fault: 'duplicateName' };
  if (key && isNew && replacementNames.has(key)) return { fault: 'usedByReplacement' };
  const candidate = {
    name,
    options: options.map(({ label, html }) => ({ label, html: isEmptyOptionHtml(html) ? '' : html })),
  };
  const checked = validateVariableChoices([candidate]);
  if (!checked.ok) return { fault: checked.reason };
  const choice = checked.value?.[0];
  return choice ? { choice } : { fault: 'noOptions' };
};

/** The first option that can't be saved by itself; -1 when the fault lies elsewhere. */
export const faultyOption = (options: VariableChoice['options']): number =>
  options.findIndex((option) => !validateVariableChoices([{ name: 'any', options: [option] }]).ok);
