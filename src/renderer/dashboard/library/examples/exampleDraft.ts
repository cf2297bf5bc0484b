/** What the forms for suggested examples hold, and their rules. */

import type {
  ExampleType,
  ResourceExample,
  ResourceExampleBody,
} from '#renderer/dashboard/data/exampleRecords.ts';
import type { UserAccount } from '#renderer/foundation/account.ts';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import type { FieldError } from '#renderer/ui/form/fieldError.ts';
import { regexHtmlToPlainText } from '#shared/snippet/htmlToPlainText.ts';
import { insertsNothing } from '#shared/snippet/insertsNothing.ts';
import { codePoints } from '#shared/text.ts';
import { MAX_TAGS } from './tagRules.ts';

export interface ExampleDraft {
  categoryId: number | null;
  name: string;
  type: ExampleType;
  tag: string[];
  /** One text for each type. */
  values: Record<ExampleType, string>;
  language: string;
  theme: string;
  tabSize: number;
}

const codeSettings = (account: UserAccount | undefined) => ({
  language: account?.codeEditorSettings?.language || 'javascript',
  theme: account?.codeEditorSettings?.theme || 'monokai',
  tabSize: account?.codeEditorSettings?.tabSize || 2,
});

export const emptyExample = (account: UserAccount | undefined): ExampleDraft => ({
  categoryId: null,
  name: '',
  type: account?.editorType === 'code' ? 'code' : 'text',
  tag: [],
  values: { text: '', code: '' },
  ...codeSettings(account),
});

export const draftOfExample = (
  { categoryId, name, type, tag, value }: ResourceExample,
  account: UserAccount | undefined,
): ExampleDraft => ({
  ...emptyExample(account),
  categoryId,
  name,
  type,
  tag,
  values: { text: '', code: '', [type]: value },
});

const { resourceNameMinLength: MIN, resourceNameMaxLength: MAX } = appConfig.validation;

export type ExampleErrors = Partial<Record<'categoryId' | 'name' | 'tag' | 'text', FieldError>>;

export const exampleErrors = ({ categoryId, name, tag, type, values }: ExampleDraft): ExampleErrors => {
  const length = codePoints(name.trim()).length;
  const nameError: FieldError | false = !length
    ? { key: 'resourceCenter.nameRequired' }
    : length < MIN
      ? { key: 'resourceCenter.nameMin', values: { min: MIN } }
      : length > MAX && { key: 'resourceCenter.nameMax', values: { max: MAX } };
  const tagError: FieldError | false = !tag.length
    ? { key: 'resourceCenter.atLeastOneTagRequired' }
    : tag.length > MAX_TAGS && { key: 'resourceCenter.maxFiveTags' };
  return {
    ...(categoryId === null && { categoryId: { key: 'resourceCenter.categoryRequired' } }),
    ...(nameError && { name: nameError }),
    ...(tagError && { tag: tagError }),
    ...(insertsNothing(type, values[type]) && { text: { key: 'serverSays.enterSnippetText' } }),
  };
};

/** The category of an example that names none. */
const GENERAL = 5;

export const exampleFields = ({ categoryId, values, ...fields }: ExampleDraft) => ({
  ...fields,
  value: values[fields.type],
  categoryId: categoryId ?? GENERAL,
});

export const exampleBody = (draft: ExampleDraft, account: UserAccount | undefined): ResourceExampleBody => ({
  user_id: account?.id,
  ...exampleFields(draft),
  status: 'pending',
});

/** As people read it, for a glance at what somebody else has saved. */
export const readableExample = ({ name, type, value }: Pick<ResourceExample, 'name' | 'type' | 'value'>) => ({
  name,
  value: type === 'text' ? regexHtmlToPlainText(value) : value,
});
