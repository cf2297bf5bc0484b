/** What the self-test makes of its measurements. Each rule's first condition that holds decides. */
import type { StarterPrefixAdvice } from '#shared/records.ts';
import type { LayoutAdviceReport } from '#shared/selfTest.ts';
import { expectedSemicolon, type SweepLayoutRow } from './sweepLayouts.ts';

export interface SweepVerdict {
  status: 'pass' | 'warn' | 'fail' | 'skip' | 'n/a';
  detail: string;
  /** The measurement behind it. */
  data?: object;
}
export type RowStatus = 'pass' | 'warn' | 'fail' | 'steer' | 'skip';

const verdict = (status: SweepVerdict['status']) => (detail: string, data: object) => ({
  status,
  detail,
  data,
});
export const pass = verdict('pass');
export const warn = verdict('warn');
export const fail = verdict('fail');
export const skip = (detail: string): SweepVerdict => ({ status: 'skip', detail });

type Report = LayoutAdviceReport | null | undefined;

/** Any of them means that something went wrong that no check has seen. */
export const FORBIDDEN_ENGINE_EVENTS = [
  'inline_matcher_crashed',
  'expansion_failed',
  'keyboard_hook_blocked',
];

export const judgeDecode = (row: SweepLayoutRow, os: string, report: Report): SweepVerdict => {
  if (!report?.ok) return fail('no layout verdict came back from the main process', {});
  const { usable, mapSize, mapScript, klid, label } = report;
  if (!usable) {
    const text = `decoder built no usable map for this layout (size ${mapSize}) — nothing below can be trusted`;
    return fail(text, { mapSize });
  }
  const fact = report.symbols[';'];
  if (!fact) return warn('the verdict carried no ";" fact', {});
  const { findability: found, combo } = fact;
  const expected = expectedSemicolon(row, os);
  const data = { found, expected, combo, mapScript, klid, label };
  if (expected?.includes(found)) return pass(`";" is ${found}, as measured`, data);
  if (expected) {
    const measured = expected.join(' or ');
    return fail(
      `";" is ${found} but the survey measured ${measured} — the layout or the decoder moved`,
      data,
    );
  }
  return row.unsurveyed
    ? pass(`";" is ${found} (registry layout, not in the survey — recorded)`, data)
    : warn(`";" is ${found} here (no measurement on ${os} to compare against — recorded)`, data);
};

export const judgeCompose = ({ compose = [] }: SweepLayoutRow, report: Report): SweepVerdict => {
  if (compose.length === 0) return { status: 'n/a', detail: 'no composed characters listed for this layout' };
  if (!report) return fail('no layout verdict came back', {});
  const missing = compose.filter((char) => report.composable[char] === false);
  if (missing.length > 0) {
    const text = `this layout cannot produce ${missing.join(' ')} at all — a snippet keyed with them could never fire`;
    return fail(text, { missing });
  }
  const unknown = compose.filter((char) => report.composable[char] == null);
  if (unknown.length > 0) {
    const text = `${unknown.join(' ')}: the OS did not say which mark its dead keys apply (macOS does not expose it)`;
    return warn(text, { unknown });
  }
  return pass(`composes ${compose.join(' ')}`, { chars: compose });
};

const PREFIXES = [';', '=', ','];

export const judgeAdvice = (
  row: Pick<SweepLayoutRow, 'expectUndecided'>,
  report: Report,
  seeded: string,
  convergence: StarterPrefixAdvice | null,
): SweepVerdict => {
  const advice = report?.adviceHere;
  if (!report || !advice) return fail('no per-layout heal verdict came back', {});
  const { symbols, mapScript, adviceHere, teachHere, advice: adviceLive, teach: teachLive } = report;
  const data = { seeded, adviceHere, teachHere, adviceLive, teachLive, mapScript, convergence };
  const fact = symbols[seeded];
  const { decided, needsHeal, newPrefix } = advice;
  const isLatin = mapScript === 'other';

  if (!decided) {
    if (row.expectUndecided) return pass('undecided, as this layout is documented to be', data);
    return PREFIXES.every((symbol) => symbols[symbol]?.any === false)
      ? pass('undecided: none of ; = , exists on this layout — hotkey path only', data)
      : fail(
          `the heal stayed UNDECIDED for "${seeded}" — it will re-run on every boot and never settle`,
          data,
        );
  }
  if (fact?.findability === 'relocated' && isLatin && needsHeal) {
    const text = `Latin layout with "${seeded}" relocated — it is PRINTED on that key, the heal must leave it alone (it moved it to "${newPrefix}")`;
    return fail(text, data);
  }
  const hasHome = PREFIXES.some((symbol) => symbols[symbol]?.home);
  if (fact?.findability === 'relocated' && !isLatin && !needsHeal && hasHome) {
    const text = `non-Latin layout with "${seeded}" on a foreign key — nobody finds it there, the heal should have moved it`;
    return fail(text, data);
  }
  if (fact?.any === false && !needsHeal) {
    const text = `"${seeded}" cannot be produced on this keyboard at any level and the heal left the rows on it`;
    return fail(text, data);
  }
  if (needsHeal && symbols[newPrefix]?.any === false) {
    const text = `the heal moved the rows to "${newPrefix}", which this keyboard cannot produce either`;
    return fail(text, data);
  }
  if (needsHeal && convergence?.decided && convergence.needsHeal) {
    const text = `the heal does not converge: after moving to "${newPrefix}" it wants to move again, to "${convergence.newPrefix}"`;
    return fail(text, data);
  }
  if (needsHeal && convergence && !convergence.decided) {
    const text = `after healing to "${newPrefix}" the verdict went UNDECIDED — the heal would re-run forever`;
    return fail(text, data);
  }
  const carried = needsHeal ? (newPrefix ?? '') : seeded;
  const taught = teachHere ?? '';
  if (carried !== taught) {
    const text = `the tutorial would teach "${taught}" while the rows carry "${carried}" — lesson does not match library`;
    return fail(text, data);
  }
  const what = needsHeal ? `heals "${seeded}" to "${newPrefix}"` : `keeps "${seeded}"`;
  return pass(`${what}; teaches "${taught}"`, data);
};

export interface TutorialFieldMeasurement {
  /** Null when it never was armed. */
  demoArmedMs: number | null;
  literal: string;
  typedLiteral: string;
  typedBareWord: string;
  bareWordMatched: boolean;
  bareWordExpandedChars: number | null;
  bareWordDemo: boolean | null;
  bareWordForgiven: boolean;
  nearMissKind: string;
  shape: string;
  literalExpandedChars: number | null;
  expectedChars: number;
  comboHintShown: boolean;
  comboHintExpected: boolean;
}

const SLOW_ARMING_MS = 2000;

export const judgeTutorialField = (m: TutorialFieldMeasurement): SweepVerdict => {
  const { expectedChars, literalExpandedChars, bareWordExpandedChars, typedBareWord: word } = m;
  if (literalExpandedChars === null) return fail(`typed "${m.typedLiteral}" and nothing expanded`, m);
  if (literalExpandedChars !== expectedChars) {
    const text = `"${m.literal}" expanded ${literalExpandedChars} characters, expected ${expectedChars} — the wrong content was pasted`;
    return fail(text, m);
  }
  if (!m.bareWordMatched) {
    const text = `the bare word "${word}" did not expand — the demo slot has no bare twin; part 1 of the lesson would stall`;
    return fail(text, m);
  }
  if (bareWordExpandedChars !== expectedChars) {
    const text = `the bare word "${word}" expanded ${bareWordExpandedChars} characters, expected ${expectedChars}`;
    return fail(text, m);
  }
  if (m.bareWordDemo !== true) {
    const text = `the bare word "${word}" fired a REAL row during the tutorial — the beacon would count a real expansion, not the demo`;
    return fail(text, m);
  }
  if (!m.bareWordForgiven) return fail(`the bare word "${word}" was not recognised as a near miss`, m);
  if (m.nearMissKind !== 'near-miss') {
    const text = `the near-miss coach classified "${word}" as "${m.nearMissKind}" instead of a near miss`;
    return fail(text, m);
  }
  if (m.comboHintExpected && !m.comboHintShown) {
    const text = 'this keyboard needs a modifier for the anchor and the tutorial would say nothing about it';
    return fail(text, m);
  }
  if (m.comboHintShown && !m.comboHintExpected) {
    return warn('a key-combo hint would be shown although the anchor is on a direct key', m);
  }
  if ((m.demoArmedMs ?? 0) > SLOW_ARMING_MS) {
    return warn(`the demo took ${m.demoArmedMs} ms to arm — the field stays disabled that whole time`, m);
  }
  const text = `"${m.literal}" expanded ${literalExpandedChars} chars; the bare word expanded ${bareWordExpandedChars} chars as the demo`;
  return pass(text, m);
};

export interface HotkeyMeasurement {
  resolvedKey: string | null;
  expectedKey: string;
  aborted: string | null;
  timedOutMs: number;
}

export const judgeHotkey = (m: HotkeyMeasurement): SweepVerdict => {
  if (m.aborted) return fail(`the hotkey capture aborted: ${m.aborted}`, m);
  if (!m.resolvedKey) return fail(`the hotkey resolved nothing within ${m.timedOutMs} ms`, m);
  return m.resolvedKey === m.expectedKey
    ? pass(`the hotkey resolved "${m.resolvedKey}" from the same field`, m)
    : fail(`the hotkey resolved "${m.resolvedKey}" but the field held "${m.expectedKey}"`, m);
};

export interface SuggestMeasurement {
  expectSuggestions: boolean;
  inlineItems: string[];
  recallItems: string[];
  inlineVisible: boolean;
  recallVisible: boolean;
  expectedKey: string;
}

export const judgeSuggest = (m: SuggestMeasurement): SweepVerdict => {
  const { inlineItems, recallItems, expectedKey } = m;
  if (!m.expectSuggestions) {
    return inlineItems.length + recallItems.length > 0
      ? fail('this keyboard is hotkey-steered, yet the suggestion popup offered literals for it', m)
      : pass('correctly silent on a steered keyboard', m);
  }
  if (inlineItems.length === 0) {
    return fail('no suggestion was offered after typing the anchor and two characters', m);
  }
  if (!inlineItems.some((item) => item.endsWith(expectedKey))) {
    const text = `the seeded snippet "${expectedKey}" was not among the suggestions (${inlineItems.join(', ')})`;
    return fail(text, m);
  }
  if (!m.inlineVisible) {
    const text =
      'the right suggestion was computed; the overlay window belongs to a logged-in session, so visibility could not be observed';
    return warn(text, m);
  }
  return recallItems[0]
    ? pass(`suggested "${inlineItems[0]}" and recalled "${recallItems[0]}"`, m)
    : warn('Zazazo offered nothing for a value typed back word for word', m);
};

export interface Tier2Verdict {
  klid: string;
  text: string;
  status: 'pass' | 'warn' | 'fail' | 'skip';
  detail: string;
}

export const judgeTier2 = (klid: string, text: string, report: Report): Tier2Verdict => {
  const answer = (status: Tier2Verdict['status'], detail: string) => ({ klid, text, status, detail });
  if (!report?.ok) return answer('fail', 'no layout verdict came back');
  if (!report.usable) return answer('warn', `the decoder built no usable map (size ${report.mapSize})`);
  const expectUndecided = PREFIXES.every((symbol) => report.symbols[symbol]?.any === false);
  const { status, detail } = judgeAdvice({ expectUndecided }, report, ';', null);
  if (status === 'pass' && expectUndecided && report.adviceHere?.decided === false) {
    return answer('warn', 'none of ; = , exists on this layout — hotkey path only');
  }
  return answer(status === 'fail' || status === 'warn' ? status : 'pass', detail);
};

const squeezed = (text: string | null | undefined) => (text ?? '').replace(/\s+/g, ' ').trim();
/** White space may arrive otherwise than it was sent. */
export const isSameExpansion = (field: string | null | undefined, expected: string): boolean =>
  squeezed(expected) !== '' && squeezed(field) === squeezed(expected);

export interface ExpandMeasurement {
  literal: string;
  expectedValue: string;
  fieldValue: string;
  sawKeys: boolean;
  fired: boolean;
  beaconChars: number | null;
  error: string | null;
}

export const judgeExpand = (m: ExpandMeasurement): SweepVerdict => {
  const { literal, expectedValue, fieldValue, fired, beaconChars, error } = m;
  const literalLeftInField = literal !== '' && fieldValue.includes(literal);
  const [expectedChars, fieldChars] = [expectedValue.length, fieldValue.length];
  const data = { literal, fired, beaconChars, expectedChars, fieldChars, literalLeftInField, error };
  if (!m.sawKeys) {
    const text = `the keys never reached the app (focus was elsewhere) — "${literal}" was not typed`;
    return fail(error ? `${text}: ${error}` : text, data);
  }
  if (isSameExpansion(fieldValue, expectedValue)) {
    return pass(`typed "${literal}" once — the field now holds the ${expectedChars}-char expansion`, data);
  }
  if (fired && literalLeftInField) {
    const text = `the engine matched "${literal}" but the field was never replaced — "${literal}" is still there`;
    return fail(text, data);
  }
  return fired
    ? fail(
        `the engine matched "${literal}" but the field holds ${fieldChars} chars instead of the ${expectedChars}-char expansion`,
        data,
      )
    : fail(`typed "${literal}" once — the engine did not recognise it, nothing expanded`, data);
};

export interface HotkeyExpandMeasurement {
  word: string;
  /** What the field held before the hotkey. */
  typedWord: string;
  expectedValue: string;
  fieldValue: string;
  pressed: boolean;
  /** Made of the keyboard's own letters. */
  ownWord: boolean;
  resolvedKey: string | null;
  aborted: string | null;
  resolvedLocally: boolean;
}

export const judgeHotkeyExpand = (m: HotkeyExpandMeasurement): SweepVerdict => {
  const { word, typedWord, expectedValue, fieldValue, resolvedKey, aborted, resolvedLocally, pressed } = m;
  const typedWordOk = typedWord === word;
  const wordLeftInField = word !== '' && fieldValue.includes(word);
  const [expectedChars, fieldChars] = [expectedValue.length, fieldValue.length];
  const data = {
    word,
    typedWordOk,
    pressed,
    resolvedKey,
    aborted,
    resolvedLocally,
    expectedChars,
    fieldChars,
    wordLeftInField,
  };
  if (!pressed) {
    return { status: 'skip', detail: 'focus was in another window — F9 was not pressed', data };
  }
  if (!typedWordOk && m.ownWord) {
    const detail = `this layout composes: "${word}" typed back as ${typedWord.length} other characters, so there is no fixed word to capture`;
    return { status: 'skip', detail, data };
  }
  if (!typedWordOk) {
    const text = `typed "${word}" once, but the field held ${typedWord.length} chars before F9 — the keys did not land as that word`;
    return fail(text, data);
  }
  if (aborted) return fail(`F9 pressed once — the capture aborted (${aborted}), nothing was read`, data);
  if (!resolvedKey) return fail('F9 pressed once — nothing was captured within 8 s', data);
  if (resolvedKey !== word) return fail(`F9 captured "${resolvedKey}" instead of "${word}"`, data);
  if (!resolvedLocally) {
    return fail(`F9 captured "${word}", but the demo row was not in the local cache`, data);
  }
  if (isSameExpansion(fieldValue, expectedValue)) {
    const text = `typed "${word}" once and pressed F9 — the field now holds the ${expectedChars}-char expansion`;
    return pass(text, data);
  }
  const instead = wordLeftInField
    ? `the field was never replaced — "${word}" is still there`
    : `the field holds ${fieldChars} chars instead of the ${expectedChars}-char expansion`;
  return fail(`F9 captured "${word}", but ${instead}`, data);
};

export const rowStatus = (
  checks: Readonly<Record<string, SweepVerdict>>,
  { steered, skipped }: { steered: boolean; skipped: string | null },
): RowStatus => {
  const has = (status: SweepVerdict['status']) =>
    Object.values(checks).some((check) => check.status === status);
  if (skipped) return 'skip';
  if (has('fail')) return 'fail';
  if (steered) return 'steer';
  if (has('warn')) return 'warn';
  return has('pass') ? 'pass' : 'skip';
};

export type SweepSummary = Record<RowStatus | 'total', number>;

export const summarize = (rows: readonly { status: RowStatus }[]): SweepSummary => {
  const summary = { pass: 0, warn: 0, fail: 0, steer: 0, skip: 0, total: rows.length };
  for (const { status } of rows) summary[status] += 1;
  return summary;
};

export type SweepStatus = 'PASS' | 'FAIL' | 'FOREGROUND_LOST';

export const runStatus = (
  { pass: passed, warn: warned, fail: failed, steer, total }: SweepSummary,
  escapedEvents: readonly string[],
  foregroundLost: boolean,
): SweepStatus => {
  if (foregroundLost) return 'FOREGROUND_LOST';
  const hasNothing = total > 0 && passed + warned + steer === 0;
  return failed > 0 || escapedEvents.length > 0 || hasNothing ? 'FAIL' : 'PASS';
};
