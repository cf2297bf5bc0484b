import type { SnippetRow } from '#main/triggers/triggerPattern.ts';
import { codePoints } from '#shared/text.ts';

/** Rows for triggers as they are typed, such as ";sig" or "addr"; ids count from 1. */
export const snippetRows = (...literals: string[]): SnippetRow[] =>
  literals.map((literal, index) => {
    const [first = ''] = codePoints(literal);
    const prefix = /^[;,=/]/.test(first) ? first : null;
    return {
      id: index + 1,
      key: prefix ? literal.slice(first.length) : literal,
      prefix,
      value: `value of ${literal}`,
      type: 'text',
      name: literal,
      team_id: null,
      company_id: null,
      teamName: null,
    };
  });
