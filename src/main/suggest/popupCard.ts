/** What the popup shows: snippets for the typed word, snippets that are being typed out, or a phrase to save. */
import type { PhraseCandidate, SuggestionCardModel, SuggestionItem } from '#shared/records.ts';
import { popupHeight } from '#shared/suggest/popupSize.ts';
import type { RecallRow } from './suggestionEngine.ts';

export type PopupCard =
  | { kind: 'suggest'; word: string; rows: SuggestionItem[]; selected: number }
  | { kind: 'recall'; tail: string; rows: RecallRow[]; selected: number }
  | { kind: 'offer'; candidate: PhraseCandidate; rows: []; selected: 0 };

export const heightOf = ({ kind, rows }: PopupCard): number => popupHeight(rows.length, kind);

/** The typed text that the selected row stands for. */
export const wordOf = (card: PopupCard): string => {
  if (card.kind === 'suggest') return card.word;
  return card.kind === 'recall' ? (card.rows[card.selected]?.matchedTail ?? '') : '';
};

export const modelOf = (card: PopupCard, fresh: boolean, arrows: boolean): SuggestionCardModel => ({
  word: wordOf(card),
  items:
    card.kind === 'recall'
      ? card.rows.map(({ id, name, preview, matchedTail }) => ({
          id,
          name,
          preview,
          literal: matchedTail,
          matchKind: 'name',
        }))
      : card.rows,
  selectedIndex: card.selected,
  fresh,
  saveOffer: card.kind === 'offer' ? { phrase: card.candidate.phrase, count: card.candidate.count } : null,
  recall: card.kind === 'recall' ? { replaces: wordOf(card) } : null,
  arrows,
});
