import { paragraphOf } from '#renderer/snippets/editor/snippetHtml.ts';
import type { PhraseCandidate } from '#shared/records.ts';
import type { ResourcePrefill } from './snippetFormData.ts';

/** A phrase that the user keeps typing, as the first values of a new snippet. */
export const prefillFromPhrase = ({ phrase, hash, count }: PhraseCandidate): ResourcePrefill => {
  const value = phrase.trim();
  const words = value.split(/\s+/);
  const key = (words[0] ?? '')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '')
    .slice(0, 12);
  return {
    name: words.slice(0, 4).join(' ').slice(0, 40),
    key: key || 'phrase',
    prefix: ';',
    type: 'text',
    value: paragraphOf(value),
    minerHash: hash || null,
    count: count || 0,
  };
};
