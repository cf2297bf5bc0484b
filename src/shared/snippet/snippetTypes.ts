/** The kinds of snippets, and how long each may be. */
import type { SnippetType } from '#shared/records.ts';

export interface ResourceType {
  id: number;
  name: string;
  value: SnippetType;
}

export const RESOURCE_TYPES: readonly ResourceType[] = [
  { id: 1, name: 'Plain Text', value: 'text' },
  { id: 2, name: 'Code', value: 'code' },
  { id: 3, name: 'Terminal', value: 'terminal' },
];

/** A shared example is never a command. */
export const RESOURCE_EXAMPLES_TYPES = RESOURCE_TYPES.filter(({ value }) => value !== 'terminal');

/** What a list asks for that wants every type. */
export const EVERY_TYPE = 'code,terminal,text';

/** Characters of text for a rich snippet, of the value for the others. */
export const MAX_RESOURCES_LENGTH = 100_000;
