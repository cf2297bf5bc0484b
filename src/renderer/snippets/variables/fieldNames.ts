import { extractDynamicVariableNames, variableNameKey } from '#shared/snippet/dynamicVariables.ts';

export const fieldToken = (name: string): string => `[#${name}#]`;

/** The keys of the fields in a snippet's text. */
export const fieldKeysIn = (value: string): Set<string> =>
  new Set(extractDynamicVariableNames(value).map(variableNameKey));

/** The next free name: one more than the highest number that a field of this kind has. */
export const proposedFieldName = (value: string): string => {
  const taken = [...value.matchAll(/replacement(\d+)#\]/g)].map(([, number]) => Number(number));
  return `replacement${Math.max(0, ...taken) + 1}`;
};
