import { logger } from '#main/log.ts';
import type { SuggestionHooks } from '#main/matcher/matcherDeps.ts';
import { COMPOSED_LETTER } from '#main/matcher/matcherState.ts';
import { isInlineSteerableCategory } from '#shared/activationModes.ts';
import type { Id, InputLanguageCategory, PhraseCandidate, SuggestFlags } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import { DEFAULT_TUNING, normalizeTuning, presetOf, sameTuning } from '#shared/suggest/suggestTuning.ts';
import { codePoints, countGraphemes } from '#shared/text.ts';
import { timerBag } from '#shared/timerBag.ts';
import { chooseCard } from './chooseCard.ts';
import { createMinerFeed } from './minerFeed.ts';
import type { PhraseMiner } from './phraseMiner.ts';
import { createPopupActions, type PopupActionsNeeds } from './popupActions.ts';
import { type PopupCard, wordOf } from './popupCard.ts';
import type { PopupKey } from './popupKeys.ts';
import { createSaveOffers } from './saveOffers.ts';
import { SuggestionEngine } from './suggestionEngine.ts';
import { createSuggestionIndex, type SuggestionIndexDeps } from './suggestionIndex.ts';

const log = logger('suggestions');

export const suggestTimings = {
  keyDebounceMs: 120,
  keyGraceMs: 250,
  /** Letters alone are mostly a word like any other: nobody who types on wants anything there. */
  wordPauseMs: 350,
  pointerHideMs: 150,
  /** Whoever rests this long between two words has stopped writing for a moment. */
  restMs: 400,
} as const;

const isPlainWord = (word: string): boolean => /^[\p{L}\p{M}'’]+$/u.test(word);
/** Nothing but a prefix shows that a word was typed to call a snippet. */
const hasPrefix = (card: PopupCard): boolean => card.kind === 'suggest' && /^[^\p{L}\p{N}]/u.test(card.word);

export type SuggestFeature = 'suggestions' | 'recall' | 'phraseDiscovery';
export const SUGGEST_FEATURES: readonly SuggestFeature[] = ['suggestions', 'recall', 'phraseDiscovery'];

export interface SuggestionCoordinatorDeps
  extends Omit<PopupActionsNeeds, 'engine' | 'typed' | 'reset'>,
    Omit<SuggestionIndexDeps, 'engine'> {
  miner: PhraseMiner;
  keyboard: {
    category(): InputLanguageCategory | null;
    composes(): boolean;
    isComposing(word: string): boolean | Promise<boolean>;
  };
  field: {
    /** Null where there is no telling: there suggestions show, and nothing is learnt. */
    isPassword(): boolean | null | Promise<boolean | null>;
    /** Tab leads on from there, or completes a command. */
    needsTab(): boolean | Promise<boolean>;
    /** The first letters of a word: whoever needs a moment to find the caret begins now. */
    prepare(): void;
    noteFocusMoved(): void;
    forgetCaret(): void;
  };
  /** The matcher watches the keyboard and may fire. */
  isEnabled(): boolean;
  ourWindowHasFocus(): boolean;
  arrowsAvailable(): boolean;
  /** The features came on for the first time, or went off. */
  activeChanged(active: boolean): void;
}

export interface SuggestionCoordinator
  extends Pick<SuggestionHooks, 'rebuildSuggestionIndex' | 'onKeyProcessed' | 'onGlobalPointerDown'> {
  getSuggestionFlags(): SuggestFlags;
  /** What the account wants. */
  setSuggestionFlags(flags: Partial<SuggestFlags>): void;
  /** By hand, outside of the dashboard; while nobody is signed in there is nothing to change. */
  changeSuggestionFlags(flags: Partial<SuggestFlags>): void;
  /** Nobody is signed in: nothing is read until the next account's wishes are known. */
  forgetFlags(): void;
  setSuggestionsSuspended(on: boolean): void;
  isMining(): boolean;
  onPopupKey(key: PopupKey, insertedChar?: string): void;
  onCandidate(candidate: PhraseCandidate): void;
  onShown(card: PopupCard): void;
  acceptFromRenderer(id: Id): void;
  dismissFromRenderer(): void;
  acceptSaveOfferFromRenderer(): void;
  turnOffFromRenderer(feature: SuggestFeature): void;
  teardownSuggestions(): void;
  internals: { engine: SuggestionEngine; reset(): void };
}

const ALL_ON: SuggestFlags = {
  suggestions: true,
  recall: true,
  phraseDiscovery: true,
  tuning: DEFAULT_TUNING,
};

/** Decides what the popup shows while somebody types, and does what its keys ask for. */
export const createSuggestionCoordinator = (deps: SuggestionCoordinatorDeps): SuggestionCoordinator => {
  const { popup, miner, keyboard, field, report } = deps;
  const engine = new SuggestionEngine();
  const index = createSuggestionIndex({ ...deps, engine });
  const timers = timerBag();
  const evaluation = requestToken();

  /** Null until the account has told what is wanted. */
  let flags: SuggestFlags | null = null;
  let suspended = false;
  let word = '';
  let tail = '';
  let typedAt = Number.NEGATIVE_INFINITY;
  let evaluated = { word: '', tail: '' };
  let popupKeyAt = Number.NEGATIVE_INFINITY;
  let lastDiagnosis = '';

  const diagnose = (what: string) => {
    if (what === lastDiagnosis) return;
    lastDiagnosis = what;
    log.debug(`DIAG ${what}`);
  };

  const isActive = () => Boolean(flags?.suggestions || flags?.recall);
  const isMining = () => Boolean(flags?.suggestions && flags.phraseDiscovery) && !suspended;
  const level = () => presetOf(engine.getTuning()) ?? 'custom';

  const feed = createMinerFeed({ miner, isPassword: field.isPassword, isOn: isMining });
  const offers = createSaveOffers({
    isFree: () => isMining() && deps.isEnabled() && popup.card() === null,
    isWriting: () => word !== '' || Date.now() - typedAt < suggestTimings.restMs,
    async show(candidate) {
      if (deps.ourWindowHasFocus() || (await field.isPassword())) return;
      await popup.show({ kind: 'offer', candidate, rows: [], selected: 0 });
    },
  });

  const cancelEvaluation = () => {
    timers.stop('evaluate');
    evaluation.cancel();
  };
  const hideUnlessOffer = () => {
    if (popup.card()?.kind !== 'offer') popup.hide();
  };
  const reset = () => {
    cancelEvaluation();
    timers.stop('pointer');
    popup.hide();
    evaluated = { word: '', tail: '' };
  };

  const actions = createPopupActions({ ...deps, engine, typed: () => ({ word, tail }), reset });

  const sleep = () => {
    deps.activeChanged(false);
    index.clear();
  };

  /** What this keyboard types can't be followed letter by letter. */
  const isUnreadableKeyboard = () => {
    const category = keyboard.category();
    if (isInlineSteerableCategory(category) && !(category === 'cjk' && keyboard.composes())) return false;
    diagnose(`evaluate: category "${category}" not supported inline — no suggestions/Zazazo`);
    return true;
  };

  const evaluate = async () => {
    const isLatest = evaluation.next();
    if (deps.ourWindowHasFocus()) return popup.hide();
    if (isUnreadableKeyboard()) return hideUnlessOffer();
    evaluated = { word, tail };
    if (actions.isWordRefused(word)) return;
    if (!word || !isActive() || !deps.isEnabled()) return hideUnlessOffer();
    let card: PopupCard | null = null;
    try {
      card = chooseCard({
        engine,
        flags,
        word,
        tail,
        shown: popup.card(),
        arrowsAvailable: deps.arrowsAvailable,
        isTailRefused: actions.isTailRefused,
      });
    } catch (error) {
      log.warn('query threw:', error);
    }
    const pauseMs = typedAt + suggestTimings.wordPauseMs - Date.now();
    if (
      card?.kind === 'suggest' &&
      popup.card()?.kind !== 'suggest' &&
      isPlainWord(card.word) &&
      pauseMs > 0
    ) {
      popup.hide();
      timers.after('evaluate', pauseMs, () => void evaluate());
      return;
    }
    // Asked only when there is something that a password field must not show.
    const mayShow =
      card !== null &&
      !(await keyboard.isComposing(word)) &&
      !(await field.isPassword()) &&
      // Whoever fills in a form would have their words replaced on the way to the next field.
      (hasPrefix(card) || !(await field.needsTab()));
    if (!isLatest()) return;
    if (card && mayShow) await popup.show(card);
    else popup.hide();
  };

  const learn = (ended: string, hard: boolean) => {
    // A word that was deleted letter by letter has not ended; one before a command has.
    const stands = tail === '' ? ended.length > 1 : tail.endsWith(ended) || tail.slice(0, -1).endsWith(ended);
    const isKnown = !ended.includes(COMPOSED_LETTER);
    if (ended && word === '' && (hard || stands) && isKnown) feed.word(ended);
    if (hard || !isKnown) feed.boundary();
  };

  const setTuning = (value: unknown) => {
    const tuning = normalizeTuning(value);
    if (sameTuning(tuning, engine.getTuning())) return tuning;
    engine.setTuning(tuning);
    log.info(`tuning: ${level()} ${JSON.stringify(tuning)}`);
    return tuning;
  };

  const setSuggestionFlags = (given: Partial<SuggestFlags>) => {
    const wasActive = isActive();
    const next = { ...(flags ?? ALL_ON) };
    for (const feature of SUGGEST_FEATURES) {
      const wanted = given[feature];
      if (typeof wanted === 'boolean') next[feature] = wanted;
    }
    if (flags && flags.phraseDiscovery !== next.phraseDiscovery) {
      log.info(`phraseDiscovery: ${next.phraseDiscovery}`);
    }
    if (given.tuning && typeof given.tuning === 'object') next.tuning = setTuning(given.tuning);
    const wasMining = isMining();
    flags = next;
    if (given.suggestions === true) suspended = false;
    if (!isMining()) {
      offers.drop();
      if (popup.card()?.kind === 'offer') reset();
      // From now on nothing more is written.
      if (wasMining) miner.flush();
    }
    if (!next.suggestions || !next.recall) reset();
    if (isActive() === wasActive) return;
    if (!isActive()) {
      sleep();
      return;
    }
    deps.activeChanged(true);
    index.buildOnce();
  };

  return {
    getSuggestionFlags() {
      const current = flags ?? ALL_ON;
      return { ...current, tuning: { ...current.tuning } };
    },
    setSuggestionFlags,
    changeSuggestionFlags(given) {
      if (flags) setSuggestionFlags(given);
    },
    forgetFlags() {
      if (!flags) return;
      const wasActive = isActive();
      if (isMining()) miner.flush();
      flags = null;
      offers.drop();
      reset();
      if (wasActive) sleep();
    },
    setSuggestionsSuspended(on) {
      suspended = on;
      if (!on) return;
      offers.drop();
      reset();
    },
    isMining,

    rebuildSuggestionIndex(rows, usage, changes) {
      if (!isActive()) index.outdate();
      else if (changes) index.change({ rows, usage }, changes);
      else index.build({ rows, usage });
    },
    onKeyProcessed(nextWord, isReset, nextTail, hard) {
      if (!isActive() || suspended) return;
      const ended = word;
      word = nextWord;
      tail = nextTail;
      typedAt = Date.now();
      if (isReset) {
        feed.boundary();
        offers.drop();
        reset();
        return;
      }
      if (isMining()) learn(ended, hard);
      if (hard) field.noteFocusMoved();
      if (word.length >= 2 && word.length <= 4 && codePoints(word).length === 2) field.prepare();
      if (word && popup.card()?.kind === 'offer') popup.hide();
      // The popup's own keys type nothing.
      if (word === evaluated.word && tail === evaluated.tail && !timers.has('evaluate')) return;
      evaluation.cancel();
      if (word) {
        const graceMs = popupKeyAt + suggestTimings.keyGraceMs - Date.now();
        const wait = Math.max(suggestTimings.keyDebounceMs, graceMs);
        timers.after('evaluate', wait, () => void evaluate());
        return;
      }
      // The word has ended: there is nothing to wait for.
      timers.stop('evaluate');
      evaluated = { word, tail };
      actions.endWord();
      hideUnlessOffer();
    },
    onGlobalPointerDown() {
      if (!isActive()) return;
      field.forgetCaret();
      field.noteFocusMoved();
      if (popup.card()) {
        timers.after('pointer', suggestTimings.pointerHideMs, reset);
        return;
      }
      // What was to show belongs to a word that the caret has left.
      reset();
      word = '';
      tail = '';
    },

    onPopupKey(key, insertedChar = '') {
      if (!popup.card()) return;
      popupKeyAt = Date.now();
      actions.press(key, insertedChar);
    },
    onCandidate: offers.candidate,
    onShown(card) {
      if (card.kind === 'offer') {
        const { hash, phrase, count } = card.candidate;
        offers.noteShown();
        miner.markOffered(hash, phrase);
        report('phrase_offer_shown', { count, len: phrase.length });
        return;
      }
      const typed = wordOf(card);
      log.info(`popup shown wordLen=${countGraphemes(typed)} items=${card.rows.length}`);
      const { recallMinWords, minLetters } = engine.getTuning();
      if (card.kind === 'recall') {
        const deleteLen = countGraphemes(typed);
        report('recall_shown', { deleteLen, rows: card.rows.length, level: level(), recallMinWords });
      } else {
        const wordLen = codePoints(typed).length;
        report('suggest_popup_shown', { items: card.rows.length, wordLen, level: level(), minLetters });
      }
    },

    acceptFromRenderer(id) {
      timers.stop('pointer');
      actions.takeRow(id);
    },
    dismissFromRenderer() {
      timers.stop('pointer');
      actions.refuseWord(word);
      popup.hide();
    },
    acceptSaveOfferFromRenderer() {
      timers.stop('pointer');
      actions.takeOffer('click');
    },
    turnOffFromRenderer(feature) {
      timers.stop('pointer');
      setSuggestionFlags({ [feature]: false });
      log.info(`turned off from the card: ${feature}`);
      popup.hide();
    },
    teardownSuggestions() {
      offers.drop();
      reset();
    },
    internals: {
      engine,
      reset() {
        reset();
        actions.forgetRefusals();
      },
    },
  };
};
