/** Recognises the user's triggers while expansion is off. Nothing but the last few characters is kept. */
import type { OffReminderKey } from '#main/matcher/offReminderKey.ts';
import { mayNotify } from '#main/mayNotify.ts';
import { codePoints } from '#shared/text.ts';
import type { OffReminderRules } from './offReminderRules.ts';

const LONGEST_QUIET_MS = 60 * 60 * 1000;
const LONGEST_SNOOZE_MS = 10 * 60 * 1000;
const ATTEMPT_GAP_MS = 15_000;
const TAIL_UNITS = 64;
const KEPT_NOTICES = 3;

interface Options {
  rules(): OffReminderRules;
  /** What the user types for their snippets, at least for those that end as the text does. */
  literals(typed: string): Iterable<string>;
  /** `notified` asks for a notice on the desktop as well. */
  remind(notified: boolean, at: number): void;
  now?(): number;
}

const isWordCharacter = (character: string | undefined) =>
  character !== undefined && /^[\p{L}\p{N}\p{M}_]$/u.test(character);

/** In hotkey mode a word is typed without its leading signs, and the hotkey follows. */
const withoutLeadingSigns = (literal: string) => literal.replace(/^[^\p{L}\p{N}\p{M}_]+/u, '');

export const endsWithLiteral = (typed: string, literals: Iterable<string>, byHotkey: boolean): boolean => {
  const text = typed.toLowerCase();
  for (const written of literals) {
    const literal = byHotkey ? withoutLeadingSigns(written.toLowerCase()) : written.toLowerCase();
    if (!literal || !text.endsWith(literal)) continue;
    const [first] = codePoints(literal);
    const before = codePoints(text.slice(0, -literal.length)).at(-1);
    if (!isWordCharacter(first) || !isWordCharacter(before)) return true;
  }
  return false;
};

export const createOffReminder = ({ rules, literals, remind, now = Date.now }: Options) => {
  let tail = '';
  let lastAttemptAt = Number.NEGATIVE_INFINITY;
  let noticedAt: number[] = [];
  /** A quiet time that can't be meant: the clock was set, for instance. */
  let ignoredQuiet = 0;

  const quietLeftMs = ({ quietFrom, quietUntil }: OffReminderRules, at: number): number => {
    if (quietUntil <= at || quietUntil === ignoredQuiet) return 0;
    return quietFrom > at || quietUntil - at > LONGEST_QUIET_MS ? 0 : quietUntil - at;
  };

  const check = (typed: string, current: OffReminderRules, byHotkey = false) => {
    if (!typed || !endsWithLiteral(typed, literals(typed), byHotkey)) return;
    tail = '';
    const at = now();
    if (quietLeftMs(current, at) > 0) return;
    if (current.quietUntil > at) ignoredQuiet = current.quietUntil;
    if (current.snoozedUntil > at && current.snoozedUntil - at <= LONGEST_SNOOZE_MS) return;
    if (lastAttemptAt > at) lastAttemptAt = Number.NEGATIVE_INFINITY;
    noticedAt = noticedAt.filter((time) => time <= at);
    if (at - lastAttemptAt < ATTEMPT_GAP_MS) return;
    lastAttemptAt = at;
    const known = new Set([...current.notified.filter((time) => time <= at), ...noticedAt]);
    const notified = mayNotify([...known], at);
    if (notified) noticedAt = [...noticedAt, at].slice(-KEPT_NOTICES);
    remind(notified, at);
  };

  const feedCharacter = (character: string, current: OffReminderRules) => {
    const ended = current.mode === 'delimiter';
    if (/^\s$/u.test(character)) {
      if (ended) check(tail, current);
      tail = '';
      return;
    }
    if (ended && current.punctuation && /^[,.]$/.test(character)) check(tail, current);
    tail = (tail + character).slice(-TAIL_UNITS);
    if (current.mode === 'instant') check(tail, current);
  };

  return {
    feed(key: OffReminderKey): void {
      const current = rules();
      if (key.kind === 'char') feedCharacter(key.ch, current);
      else if (key.kind === 'backspace') tail = codePoints(tail).slice(0, -1).join('');
      else if (key.kind !== 'ignore') {
        if (key.kind === 'hotkey' && current.mode === 'hotkey') check(tail, current, true);
        tail = '';
      }
    },
    reset(): void {
      tail = '';
    },
    newPeriod(): void {
      tail = '';
      lastAttemptAt = Number.NEGATIVE_INFINITY;
      noticedAt = [];
    },
    quietLeftMs,
  };
};
