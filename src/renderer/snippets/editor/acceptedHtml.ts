import { generateHTML, generateJSON } from '@tiptap/core';
import { snippetExtensions } from './snippetExtensions.ts';
import { proposedHtml, storedHtml } from './snippetHtml.ts';

/** Text from elsewhere as the editor would write it: what a snippet can't hold, such as scripts, is left out. */
export const acceptedHtml = (value: string): string => {
  const extensions = snippetExtensions({ checkMaxLength: false, emptyText: () => '' });
  return storedHtml(generateHTML(generateJSON(proposedHtml(value), extensions), extensions));
};
