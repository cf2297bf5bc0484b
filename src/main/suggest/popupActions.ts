import { logger } from '#main/log.ts';
import type { Id, PhraseCandidate } from '#shared/records.ts';
import { countGraphemes } from '#shared/text.ts';
import type { PhraseMiner } from './phraseMiner.ts';
import type { Popup } from './popup.ts';
import { wordOf } from './popupCard.ts';
import type { PopupKey } from './popupKeys.ts';
import type { SuggestionEngine } from './suggestionEngine.ts';

const log = logger('suggestions');

const REFUSED_TAIL_MS = 600_000;

export interface PopupActionsNeeds {
  popup: Popup;
  miner: Pick<PhraseMiner, 'dismiss'>;
  engine: SuggestionEngine;
  /** The word in which the caret stands, and all recent text. */
  typed(): { word: string; tail: string };
  /** Hides the popup and whatever was to show next. */
  reset(): void;
  /** Puts the snippet in place of the typed text. */
  accept(id: Id, typed: string, insertedChar: string): void;
  accepted(id: Id, typed: string, valueLength: number): void;
  savePhrase(candidate: PhraseCandidate): void;
  report(event: string, properties: Record<string, unknown>): void;
}

/** What the popup's keys and presses do, and what was refused by them. */
export interface PopupActions {
  press(key: PopupKey, insertedChar: string): void;
  takeRow(id: Id): void;
  takeOffer(how: 'tab' | 'click'): void;
  refuseWord(word: string): void;
  /** Asked with another word, it forgets the refused one. */
  isWordRefused(word: string): boolean;
  isTailRefused(tail: string): boolean;
  endWord(): void;
  forgetRefusals(): void;
}

export const createPopupActions = (needs: PopupActionsNeeds): PopupActions => {
  const { popup, miner, engine, reset, report } = needs;
  let refusedWord = '';
  let refusedTail = { text: '', at: 0 };

  const takeSelected = (how: 'tab' | 'click', insertedChar: string) => {
    const card = popup.card();
    if (card?.kind !== 'suggest' && card?.kind !== 'recall') return;
    const row = card.rows[card.selected];
    const shownFor = Date.now() - popup.shownAt();
    reset();
    if (!row) return;
    const { word, tail } = needs.typed();
    // The user may have typed on since the rows were worked out.
    const text =
      card.kind === 'recall'
        ? tail === card.tail && tail.endsWith(wordOf(card)) && wordOf(card)
        : word !== '' &&
          tail.endsWith(word) &&
          (engine.typedSpanFor(row.id, tail) ?? engine.visibleWordFor(row.id, tail, word));
    log.debug(`accept row=${card.selected} of=${card.rows.length} after=${shownFor}ms`);
    if (!text) {
      log.info(`${card.kind}: integrity lost between display and Tab — deleting nothing`);
      if (card.kind === 'recall') report('recall_integrity_failed', {});
      return;
    }
    const deleteLen = countGraphemes(text);
    if (card.kind === 'recall') {
      report('recall_accepted', { deleteLen, rows: card.rows.length, row: card.selected });
      log.info(`recall accept: deleting ${deleteLen} clusters, id=${row.id}`);
    } else
      report('suggest_popup_accepted', {
        via: how,
        matchKind: (row as (typeof card.rows)[number]).matchKind,
      });
    try {
      needs.accept(row.id, text, insertedChar);
    } catch (error) {
      log.warn('accept threw:', error);
    }
    needs.accepted(row.id, text, engine.valueLengthOf(row.id));
  };

  const takeOffer = (via: 'tab' | 'click') => {
    const card = popup.card();
    if (card?.kind !== 'offer') return;
    popup.hide();
    report('phrase_offer_accepted', { via, count: card.candidate.count });
    try {
      needs.savePhrase(card.candidate);
    } catch (error) {
      log.warn('onSavePhrase threw:', error);
    }
  };

  const refuse = () => {
    const card = popup.card();
    if (!card) return;
    popup.hide();
    if (card.kind === 'offer') {
      miner.dismiss(card.candidate.hash);
      report('phrase_offer_dismissed', {});
    } else if (card.kind === 'recall') {
      refusedTail = { text: wordOf(card), at: Date.now() };
      report('recall_dismissed', {});
    } else {
      refusedWord = card.word;
      report('suggest_popup_dismissed', {});
    }
  };

  const move = (by: 1 | -1) => {
    const card = popup.card();
    const count = card?.rows.length ?? 0;
    if (card && count > 0) popup.select((card.selected + by + count) % count);
  };

  return {
    press(key, insertedChar) {
      if (key === 'up' || key === 'down') move(key === 'down' ? 1 : -1);
      else if (key === 'esc') refuse();
      else if (popup.card()?.kind === 'offer') takeOffer('tab');
      else takeSelected('tab', insertedChar);
    },
    takeRow(id) {
      const at = popup.card()?.rows.findIndex((row) => String(row.id) === String(id)) ?? -1;
      // The row has just left the list.
      if (at < 0) return;
      popup.select(at);
      takeSelected('click', '');
    },
    takeOffer,
    refuseWord(word) {
      refusedWord = word;
    },
    isWordRefused(word) {
      if (refusedWord && word.startsWith(refusedWord)) return true;
      refusedWord = '';
      return false;
    },
    isTailRefused: (tail) =>
      refusedTail.text !== '' &&
      Date.now() - refusedTail.at <= REFUSED_TAIL_MS &&
      tail.endsWith(refusedTail.text),
    endWord() {
      refusedWord = '';
    },
    forgetRefusals() {
      refusedWord = '';
      refusedTail = { text: '', at: 0 };
    },
  };
};
