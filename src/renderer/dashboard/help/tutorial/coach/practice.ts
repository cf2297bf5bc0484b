/** Follows each change of the practice field, coaches the attempt, and sees an expansion arrive. */
import { ask } from '#renderer/foundation/bridge.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { codePoints } from '#shared/text.ts';
import { shouldShowComboHint } from '#shared/tutorial/coachHints.ts';
import {
  attemptDistance,
  bareWordTyped,
  editedInPlace,
  type LessonTarget,
  type NearMissVerdict,
  nearMissVerdict,
  typedOverFill,
  typedShape,
  wordDiverged,
  wrongWordDecision,
} from '#shared/tutorial/lessonRules.ts';
import type { Desk } from './desk.ts';
import type { StuckHints } from './hints.ts';
import type { Outcomes } from './outcomes.ts';
import type { Probes } from './probes.ts';
import { isSameText, type Topic } from './topic.ts';

const REPORT_MS = 700;
const RETYPE_MS = 700;
/** Until then an expansion may still be on its way; where none is armed, none is. */
const BARE_WORD_MS = { armed: 700, notArmed: 250 };
const WRONG_WORD_MS = 1200;
const RECENT_MS = 3000;
/** A change this long is an expansion or a paste, not typing. */
const LANDED_GROWTH = 10;
const LANDED_LENGTH = 15;
/** After this time an expansion would have been reported. */
const LOST_MS = 1500;

interface Parts {
  desk: Desk;
  topic: Topic;
  outcomes: Outcomes;
  probes: Probes;
  stuck: StuckHints;
}

export interface TypedChange {
  composing?: boolean;
  /** The text came by the clipboard, which the program uses too. */
  pasted?: boolean;
}

export const createPractice = ({ desk, topic, outcomes, probes, stuck }: Parts) => {
  const { lesson, field, timers } = desk;
  const platform = desk.platform;

  const tellWrongWord = (attempt: string) => {
    const { beat, literal, full } = topic.target();
    if (lesson.part().expanded || !wordDiverged(field.text(), literal, full)) return;
    lesson.hint({ wrongWord: true });
    if (desk.visit.coachedBeats.has(beat)) return;
    desk.visit.coachedBeats.add(beat);
    track('tutorial_wrong_word_coached', {
      mode: topic.mode(),
      beat,
      trigger: literal,
      shape: typedShape(attempt),
      distance: attemptDistance(attempt, literal),
      platform,
    });
  };

  const coachWord = (value: string, target: LessonTarget, verdict: NearMissVerdict, composing: boolean) => {
    const { expanded } = lesson.part();
    const decision = wrongWordDecision({ value, lesson: target, verdict, composing, expanded });
    timers.stop('wrongWord');
    if (decision === 'clear') lesson.hint({ wrongWord: false });
    else if (decision === 'now') tellWrongWord(value);
    else timers.after('wrongWord', WRONG_WORD_MS, () => tellWrongWord(value));
  };

  const reportNearMiss = ({ typedSymbol }: NearMissVerdict, literal: string) => {
    if (desk.visit.nearMissReported) return;
    desk.visit.nearMissReported = true;
    const combo = topic.combo();
    lesson.hint({ combo: shouldShowComboHint(combo, literal) ? combo : null });
    track('tutorial_prefix_near_miss', {
      symbol: codePoints(literal)[0],
      ...(typedSymbol && { typedSymbol }),
      comboModifier: combo?.modifier ?? null,
      platform,
    });
  };

  /** The typed sign may be the wanted one with Shift held, on this keyboard. */
  const tellWrongSymbol = async (typed: string, symbol: string) => {
    const shown = lesson.get().hints.wrongSymbol;
    if (shown?.typed === typed && shown.symbol === symbol) return;
    const combo = await ask('readKeyComboForChar', typed);
    const shifted = combo?.modifier === 'shift' && combo.base === symbol;
    if (nearMissVerdict(field.text(), topic.target().literal).typedSymbol !== typed) return;
    lesson.hint({ nearMiss: false, wrongSymbol: { typed, symbol, shifted } });
  };

  const coachPrefix = (verdict: NearMissVerdict, literal: string) => {
    const { kind, typedSymbol } = verdict;
    if (kind === 'none') return;
    if (kind === 'wrong-symbol') void tellWrongSymbol(typedSymbol!, codePoints(literal)[0]!);
    else if (kind !== 'other') lesson.hint({ wrongSymbol: null });
    if (kind === 'has-symbol' || kind === 'empty') lesson.hint({ nearMiss: false });
    if (kind === 'near-miss') {
      desk.visit.stats.nearMiss += 1;
      lesson.hint({ nearMiss: true });
    }
    if (kind === 'near-miss' || kind === 'wrong-symbol') reportNearMiss(verdict, literal);
  };

  const askToRetype = (full: string) => {
    if (lesson.part().expanded || !field.text().trim().startsWith(full)) return;
    outcomes.restartField();
    lesson.hint({ nearMiss: false, wrongSymbol: null, retype: true });
    track('tutorial_retype_in_one_go', { mode: topic.mode(), beat: topic.target().beat, platform });
  };

  const wholeTriggerTyped = (full: string) => {
    if (desk.visit.editedInPlace) {
      // The matcher heard other keys than the field shows.
      if (topic.isInline()) timers.after('retype', RETYPE_MS, () => askToRetype(full));
      return;
    }
    lesson.hint({ retype: false });
    if (topic.isInline()) probes.watchForSwallowed();
    stuck.triggerTyped();
  };

  const expectBareWord = (value: string, { beat, full }: LessonTarget) => {
    if (lesson.part().expanded || beat !== 1 || !bareWordTyped(value, full)) return;
    const { demoArmed, demoBareArmed } = desk.keyboard();
    const forgive = () => {
      // Nothing can have come of it yet.
      if (!lesson.get().isPreparing) outcomes.forgiveBareWord();
    };
    timers.after(
      'bareWord',
      demoArmed && demoBareArmed ? BARE_WORD_MS.armed : BARE_WORD_MS.notArmed,
      forgive,
    );
  };

  const coach = (value: string, length: number, { composing = false, pasted = false }: TypedChange) => {
    const { visit } = desk;
    const target = topic.target();
    const { literal, full, beat } = target;
    const verdict = nearMissVerdict(value, literal);
    const fullRun = full === literal ? verdict.prefixLen : nearMissVerdict(value, full).prefixLen;

    if (length > visit.baseline) visit.stats.typedEvents += 1;
    visit.stats.maxLen = Math.max(visit.stats.maxLen, codePoints(value).length);
    visit.stats.maxPrefix = Math.max(visit.stats.maxPrefix, verdict.prefixLen, fullRun);
    // What an input method turns its letters into is known once it has finished.
    if (!composing) {
      const wasEdited = visit.editedInPlace || pasted || editedInPlace(visit.lastAttempt, value);
      visit.editedInPlace = codePoints(value.trim()).length > 1 && wasEdited;
      visit.lastAttempt = value;
    }
    timers.after('report', REPORT_MS, () =>
      track('tutorial_try_field_typed', {
        mode: topic.mode(),
        trigger: literal,
        shape: typedShape(value),
        distance: attemptDistance(value, literal),
        len: codePoints(value).length,
        prefixLen: verdict.prefixLen,
        triggerLen: codePoints(literal).length,
        kind: verdict.kind,
        beat,
        expanded: lesson.part().expanded,
        platform,
      }),
    );

    coachPrefix(verdict, literal);
    coachWord(value, target, verdict, composing);
    // Both may end in an empty field, which would cut the input method off.
    for (const name of ['retype', 'bareWord']) timers.stop(name);
    if (composing) return;
    if (full && fullRun === codePoints(full).length) wholeTriggerTyped(full);
    expectBareWord(value, target);
  };

  /** No report has come: the user's own snippet was quicker than the lesson, or they have pasted something. */
  const lost = (value: string) => {
    desk.visit.awaitsReport = false;
    if (isSameText(value, topic.spec().value)) {
      if (topic.target().beat === 1) outcomes.bareWordExpanded();
      else outcomes.triggerExpanded();
      return;
    }
    outcomes.restartField();
    lesson.hint({ wrongWord: true });
  };

  /** A text as long as a snippet has come at once. */
  const landed = (value: string) => {
    const { visit } = desk;
    timers.stop('wrongWord');
    if (visit.lastFire && Date.now() - visit.lastFire.at < RECENT_MS) {
      if (visit.lastFire.bare) visit.fill = value;
      return;
    }
    visit.awaitsReport = true;
    timers.after('lost', LOST_MS, () => lost(value));
  };

  /** What is typed over a text of the program's begins a new attempt. */
  const takeOverFill = (value: string): string => {
    const { fill } = desk.visit;
    if (fill === null) return value;
    const typed = typedOverFill(value, fill);
    outcomes.restartField();
    field.write(typed);
    lesson.hint({ bareExpanded: false });
    return typed;
  };

  const changed = (change: TypedChange = {}) => {
    const { visit } = desk;
    visit.composing = change.composing === true;
    stuck.somethingTyped();
    // After the expansion only a blank follows, or a second try for the fun of it.
    if (lesson.part().expanded) return;
    if (change.composing && visit.fill !== null) return;
    const value = takeOverFill(field.text());
    const { length } = value.trim();
    const growth = length - visit.baseline;
    const isLanded = growth >= LANDED_GROWTH;
    if (!isLanded) coach(value, length, change);
    visit.baseline = length;
    if (isLanded && length >= LANDED_LENGTH) landed(value);
    else if (growth > 0 && !isLanded) {
      stuck.typingStarted();
      probes.countCharacter();
    }
  };

  return { changed };
};
