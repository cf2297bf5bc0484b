/** What the service's snippet calls take and answer. */
import type { Id, SnippetType, VariableChoice } from '#shared/records.ts';

/** A snippet as the service sends it. */
export interface Snippet {
  id: number;
  key: string;
  prefix: string | null;
  name: string;
  /** HTML for "text", plain text for the others. */
  value: string;
  type: SnippetType;
  user_id: Id;
  teamId: number | null;
  companyId: number | null;
  teamName: string | null;
  theme: string | null;
  language: string | null;
  tabSize: number | null;
  variableChoices: VariableChoice[] | null;
  resource_folders_ids: number[] | null;
  folder_name: string | null;
  createdAt: string;
  updatedAt: string;
  destroyTime: string | null;
}

export interface ResourceFolder {
  id: number;
  name: string;
  user_id: Id;
  createdAt: string;
  updatedAt: string;
}

export type OrderDirection = 'asc' | 'desc';

/** Whose snippets: the user's own without any of these. */
export interface SnippetScope {
  companyId?: Id;
  selfTeams?: boolean;
  isShared?: boolean;
}

export interface ResourceListQuery extends SnippetScope {
  /** From 0. */
  page?: number;
  pageSize?: number;
  q?: string;
  orderDirection?: OrderDirection;
  /** "createdAt", "updatedAt" and "destroyTime" are understood, too. */
  orderBy?: string;
  userId?: Id | null;
  /** `EVERY_TYPE` or one type. */
  type?: string;
  all?: boolean;
  reset?: boolean;
  /** Asks for the trash. */
  destroy_time?: boolean;
  /** One id, or several with commas between them. */
  folderId?: Id;
  teamId?: Id;
}

export interface ResourceCountQuery extends SnippetScope {
  userId?: Id | null;
  destroy_time?: boolean;
  /** Counts without showing that it does. */
  noLoader?: boolean;
}

export interface FolderListQuery {
  userId?: Id | null;
  page?: number;
  pageSize?: number;
  q?: string;
  orderDirection?: OrderDirection;
  orderBy?: string;
  destroy_time?: boolean;
}

export interface ResourceCreateBody {
  user_id: Id;
  name: string;
  key: string;
  /** Null for a trigger without a prefix. */
  prefix: string | null;
  type: SnippetType;
  value: string;
  theme?: string | null;
  language?: string | null;
  tabSize?: number | null;
  variableChoices: VariableChoice[] | null;
  resource_folders_ids: number[] | null;
  folder_name: string | null;
  teamId?: number | null;
}

/** What is left out stays as it is saved. */
export interface ResourceUpdateBody extends Partial<Omit<ResourceCreateBody, 'user_id'>> {
  id: number;
  alreadySavedKeyIdentifier: string;
  /** The version that the form was opened on: a newer one is not overwritten. */
  expectedUpdatedAt: string;
}
