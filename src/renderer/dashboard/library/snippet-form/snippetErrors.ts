/** What is wrong with the fields of the snippet forms, each as a text's key with its values. */

import { appConfig } from '#renderer/foundation/appConfig.ts';
import { MAX_TRIGGER_KEY_LENGTH } from '#shared/activationModes.ts';
import { insertsNothing } from '#shared/snippet/insertsNothing.ts';
import { isKeyTooLong, PREFIX_MAX_LENGTH } from '#shared/snippet/triggerRules.ts';
import { codePoints } from '#shared/text.ts';
import type { TextIn, TextKey } from '#shared/translationTable.ts';
import type { SnippetDraft } from './snippetDraft.ts';

export interface FieldError {
  key: TextKey;
  values?: { min?: number; max?: number };
}

type Rule = [isBroken: boolean, text: TextIn<'manageResources'>, values?: FieldError['values']];

const firstBroken = (...rules: Rule[]): FieldError | undefined => {
  const broken = rules.find(([isBroken]) => isBroken);
  return broken && { key: `manageResources.${broken[1]}`, ...(broken[2] && { values: broken[2] }) };
};

const lengthOf = (text: string) => codePoints(text).length;

/** Of these a team is null when it is still to be chosen. */
type Fields = Pick<SnippetDraft, 'name' | 'key' | 'prefix' | 'team' | 'type' | 'values'>;

export type SnippetErrors = Partial<Record<'name' | 'key' | 'prefix' | 'team' | 'text', FieldError>>;

const isEmpty = ({ type, values }: Pick<SnippetDraft, 'type' | 'values'>) =>
  insertsNothing(type, values[type]);

/** `saved` is the snippet that the form edits. One without a text may stay so, and be renamed. */
export const snippetErrors = (
  { key, prefix, ...fields }: Fields,
  saved?: Pick<SnippetDraft, 'key' | 'type' | 'values'>,
): SnippetErrors => {
  const { resourceNameMinLength, resourceNameMaxLength, keyIdentifierMinLength, keyIdentifierMaxLength } =
    appConfig.validation;
  // The name is saved without blanks around it.
  const name = fields.name.trim();
  const errors: SnippetErrors = {
    name: firstBroken(
      [!name, 'resourceNameRequired'],
      [lengthOf(name) < resourceNameMinLength, 'resourceNameMin', { min: resourceNameMinLength }],
      [lengthOf(name) > resourceNameMaxLength, 'resourceNameMax', { max: resourceNameMaxLength }],
    ),
    key: firstBroken(
      [!key, 'keyIdentifierRequired'],
      [/\s/.test(key), 'keyNoWhitespace'],
      [lengthOf(key) < keyIdentifierMinLength, 'keyMin', { min: keyIdentifierMinLength }],
      [lengthOf(key) > keyIdentifierMaxLength, 'keyMax', { max: keyIdentifierMaxLength }],
      [isKeyTooLong(key, saved?.key), 'keyTooLong', { max: MAX_TRIGGER_KEY_LENGTH }],
    ),
    team: firstBroken([fields.team === null, 'teamRequired']),
    prefix: firstBroken(
      [/[\p{L}\p{N}\p{M}_\s]/u.test(prefix), 'prefixSymbolsOnly'],
      [lengthOf(prefix) > PREFIX_MAX_LENGTH, 'prefixTooLong', { max: PREFIX_MAX_LENGTH }],
    ),
    text: isEmpty(fields) && !(saved && isEmpty(saved)) ? { key: 'serverSays.enterSnippetText' } : undefined,
  };
  return Object.fromEntries(Object.entries(errors).filter(([, error]) => error));
};
