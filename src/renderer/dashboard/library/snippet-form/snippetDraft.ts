/** What the forms of a snippet hold while it is written. */

import type { UserAccount } from '#renderer/foundation/account.ts';
import { FIRST_CODE_SETTINGS } from '#renderer/snippets/editor/codeSettings.ts';
import { paragraphOf, proposedHtml } from '#renderer/snippets/editor/snippetHtml.ts';
import type { ResourceCreateBody, Snippet } from '#renderer/snippets/snippetRecords.ts';
import type { SnippetType, VariableChoice } from '#shared/records.ts';
import { regexHtmlToPlainText } from '#shared/snippet/htmlToPlainText.ts';
import type { ResourcePrefill, TeamChoice } from './snippetFormData.ts';

export interface FolderChoice {
  /** Missing when the service did not tell the folder's id. */
  id?: number;
  name: string;
}

export interface SnippetDraft {
  name: string;
  key: string;
  prefix: string;
  type: SnippetType;
  /** One text for each type, so that a look at another type loses nothing. */
  values: Record<SnippetType, string>;
  language: string;
  theme: string;
  tabSize: number;
  folder: FolderChoice | null;
  /** Only a team's snippet has one; null until it is chosen. */
  team?: TeamChoice | null;
  variableChoices: VariableChoice[] | null;
}

type CodeSettings = Partial<Record<'language' | 'theme', string | null>> & { tabSize?: number | null };

const codeSettings = (account: UserAccount | undefined, own: CodeSettings = {}) => ({
  language: own.language || account?.codeEditorSettings?.language || FIRST_CODE_SETTINGS.language,
  theme: own.theme || account?.codeEditorSettings?.theme || FIRST_CODE_SETTINGS.theme,
  tabSize: own.tabSize || account?.codeEditorSettings?.tabSize || FIRST_CODE_SETTINGS.tabSize,
});

const valuesWith = (type: SnippetType, value: string): SnippetDraft['values'] => ({
  text: '',
  code: '',
  terminal: '',
  [type]: value,
});

export const newDraft = (
  account: UserAccount | undefined,
  { name = '', key = '', prefix = '', type = 'text', value = '' }: ResourcePrefill = {},
): SnippetDraft => ({
  name,
  key,
  prefix,
  type,
  values: valuesWith(type, type === 'text' && value ? proposedHtml(value) : value),
  ...codeSettings(account),
  folder: null,
  variableChoices: null,
});

export const draftOf = (snippet: Snippet, account?: UserAccount): SnippetDraft => ({
  name: snippet.name,
  key: snippet.key,
  prefix: snippet.prefix ?? '',
  type: snippet.type,
  values: valuesWith(snippet.type, snippet.value),
  ...codeSettings(account, snippet),
  folder: snippet.folder_name
    ? {
        name: snippet.folder_name,
        ...(snippet.resource_folders_ids?.[0] && { id: snippet.resource_folders_ids[0] }),
      }
    : null,
  ...(snippet.teamId && { team: { id: snippet.teamId, name: snippet.teamName ?? '' } }),
  variableChoices: snippet.variableChoices,
});

const isBlank = (value: string): boolean => !regexHtmlToPlainText(value).trim() && !/<img/i.test(value);

const asType = (value: string, from: SnippetType, to: SnippetType): string => {
  if (to === 'text') return paragraphOf(value);
  // A text without formatting is stored as it is.
  if (from !== 'text' || !/^\s*</.test(value)) return value;
  // Each paragraph is a line, as it is when the snippet is typed.
  return regexHtmlToPlainText(value.replace(/<\/p>\s*<p[^>]*>/gi, '<br>')).trimEnd();
};

/**
 * What was written goes along to another type, unless there is a text of its own already. The one that was left
 * stays as it is, for whoever only had a look.
 */
export const withType = (draft: SnippetDraft, type: SnippetType): SnippetDraft => {
  const { values } = draft;
  const carry = type !== draft.type && isBlank(values[type]) && !isBlank(values[draft.type]);
  const value = carry ? asType(values[draft.type], draft.type, type) : values[type];
  return { ...draft, type, values: { ...values, [type]: value } };
};

/** As the service stores it; without the account that it belongs to. */
export const bodyOf = (draft: SnippetDraft): Omit<ResourceCreateBody, 'user_id'> => {
  const { name, key, prefix, type, values, language, theme, tabSize, folder, team, variableChoices } = draft;
  return {
    name: name.trim(),
    key,
    prefix: prefix || null,
    type,
    value: values[type],
    ...(type === 'code' && { language, theme, tabSize }),
    variableChoices: type === 'text' && variableChoices?.length ? variableChoices : null,
    resource_folders_ids: folder?.id ? [folder.id] : null,
    folder_name: folder?.name ?? null,
    ...(team && { teamId: team.id }),
  };
};

export const isSameSnippet = (one: SnippetDraft, other: SnippetDraft): boolean =>
  JSON.stringify(bodyOf(one)) === JSON.stringify(bodyOf(other));
