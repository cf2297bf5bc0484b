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

export interface CreateResourceModalData {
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
