/** What a form of a snippet is opened with. */

import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import type { Id, SnippetType } from '#shared/records.ts';

/** First values of the form. */
export interface ResourcePrefill {
  name?: string;
  key?: string;
  prefix?: string;
  type?: SnippetType;
  value?: string;
  /** The phrase that it was made of, and how often the user had typed that. */
  minerHash?: string | null;
  count?: number;
}

export interface CardProps {
  /** Opens the form for a new snippet, and shows it in the list afterwards. */
  onCreate(prefill?: ResourcePrefill): void;
}

export interface TeamChoice {
  id: number;
  name: string;
}

/** Whose snippet a new one is: the user's own without any of these. */
export interface TeamScope {
  teams?: boolean;
  /** The teams that the user leads. */
  selfTeams?: boolean;
  /** The teams of others. */
  isShared?: boolean;
  company?: boolean;
  companyId?: Id | null;
  /** The team that the list shows. */
  team?: TeamChoice | null;
}

export interface CreateResourceModalData extends TeamScope {
  prefill?: ResourcePrefill | null;
  /** The guide has sent the user here: it goes on with this snippet. */
  onboardingGuide?: boolean;
  /** After a creation: the opener's list is out of date. */
  updateResourcesTable?(created: Snippet): unknown;
  onCreated?(created: Snippet): void;
}

export interface EditResourceModalData {
  resourceId: Id;
  updateResourcesTable?(): void;
}
