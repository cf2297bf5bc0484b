import type { SuggestFlags } from '#shared/records.ts';
import { nfc } from '#shared/text.ts';
import type { PopupCard } from './popupCard.ts';
import type { SuggestionEngine } from './suggestionEngine.ts';

const MOST_ROWS = 5;

export interface CardNeeds {
  engine: SuggestionEngine;
  flags: SuggestFlags | null;
  word: string;
  tail: string;
  /** What stands on the screen: its selected row stays selected. */
  shown: PopupCard | null;
  arrowsAvailable(): boolean;
  isTailRefused(tail: string): boolean;
}

const recallCard = (needs: CardNeeds): PopupCard | null => {
  const { engine, flags, word, tail, shown } = needs;
  if (!flags?.recall || !tail || needs.isTailRefused(tail)) return null;
  const rows = engine.queryPhrases(tail, word, needs.arrowsAvailable() ? MOST_ROWS : 1);
  if (rows.length === 0) return null;
  const before = shown?.kind === 'recall' ? shown.rows[shown.selected]?.id : undefined;
  const selected = rows.findIndex(({ id }) => id === before);
  return { kind: 'recall', tail, rows, selected: Math.max(0, selected) };
};

/** What the popup has to offer for the typed text: a phrase's end, unless the word begins a trigger. */
export const chooseCard = (needs: CardNeeds): PopupCard | null => {
  const { engine, flags, word, shown } = needs;
  const found = flags?.suggestions ? engine.query(word) : null;
  const typed = nfc(word).toLowerCase();
  const isTrigger = found?.items.some(
    ({ matchKind, literal }) => matchKind === 'key' && literal.toLowerCase().startsWith(typed),
  );
  const recall = isTrigger ? null : recallCard(needs);
  if (recall || !found) return recall;
  const selected = shown?.kind === 'suggest' && shown.selected < found.items.length ? shown.selected : 0;
  return { kind: 'suggest', word: found.word, rows: found.items, selected };
};
