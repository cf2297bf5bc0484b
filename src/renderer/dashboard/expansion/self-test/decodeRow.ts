/** Goes through everything that a user of one layout meets: decoding, the lesson, suggestions and the hotkey. */
import { ask } from '#renderer/foundation/bridge.ts';
import { shouldShowComboHint } from '#shared/tutorial/coachHints.ts';
import { bareWordTyped, composeLiteral, nearMissVerdict, typedShape } from '#shared/tutorial/lessonRules.ts';
import { beginRow, chooseDemo, isSteered, noteReport, type SweepRowResult } from './rowResult.ts';
import type { SweepLayoutRow } from './sweepLayouts.ts';
import { createSweepTools, newCapture, type RowContext } from './sweepTools.ts';
import {
  fail,
  judgeAdvice,
  judgeCompose,
  judgeDecode,
  judgeHotkey,
  judgeSuggest,
  judgeTutorialField,
  pass,
  warn,
} from './verdicts.ts';

const PREFIXES = [';', '=', ','];
const BARE_WORD_POLLS = 20;
const CAPTURE_MS = 8000;
const NOT_ARMED = 'production arming never applied';

const itemsOf = (state: { items: unknown[] } | undefined) =>
  (state?.items ?? []).map((item) => String((item as { literal?: string }).literal ?? ''));

export const runDecodeRow = async (
  row: SweepLayoutRow,
  context: RowContext,
  signal: AbortSignal,
): Promise<SweepRowResult> => {
  const { result, finish } = beginRow(row, context);
  const { checks, telemetry } = result;
  const { field, platform } = context;
  const tools = createSweepTools(context, signal);
  const { wait, emptyField, armSweepMode, typeNatively, matches, waitForMatch, waitForBeacon } = tools;

  const report = await ask('testLayoutAdvice', {
    seeded: [';'],
    compose: row.compose ?? [],
    symbols: [';', '=', ',', '/', '.', '-'],
  });
  noteReport(result, report);
  checks.decode = judgeDecode(row, platform, report);
  checks.compose = judgeCompose(row, report);
  const healed = report?.adviceHere?.decided && report.adviceHere.needsHeal ? report.adviceHere : null;
  const after = healed && (await ask('testLayoutAdvice', { seeded: [healed.newPrefix], symbols: [';'] }));
  checks.advice = judgeAdvice(row, report, ';', after?.adviceHere ?? null);
  const { packPrefix } = row;
  if (packPrefix && packPrefix !== ';') {
    const anchored = await ask('testLayoutAdvice', { seeded: [packPrefix], symbols: PREFIXES });
    checks.packAnchor = judgeAdvice(row, anchored, packPrefix, null);
  }
  if (!report?.ok || !report.usable) return finish('the decoder built no usable map for this layout');

  const demo = await chooseDemo(report.category);
  result.steered = isSteered(report.category);
  const teach = report.teachHere ?? report.teach ?? null;
  const literal = composeLiteral(demo, teach, !result.steered);
  result.demo = { key: demo.key, literal, teach, valueChars: demo.value.length };

  if (result.steered) {
    await armSweepMode('inline');
    await tools.seedSuggestDemo(demo, teach);
    await ask('testSuggestReset');
    emptyField();
    if (!(await tools.checkForeground()).ok) {
      result.foregroundLost = true;
      return finish('focus was in another window — nothing was typed');
    }
    for (const sc of platform === 'win32' ? [35, 18, 38] : [43, 26, 46]) {
      await ask('testNativeScancode', { sc });
      await wait(40);
    }
    await wait(600);
    const popup = await ask('testSuggestState');
    checks.suggest = judgeSuggest({
      expectSuggestions: false,
      inlineItems: itemsOf(popup),
      recallItems: [],
      inlineVisible: popup?.visible === true,
      recallVisible: false,
      expectedKey: demo.key,
    });
    await tools.removeSuggested();
    telemetry.diagnostics = await tools.diagnostics();
    return finish();
  }

  if (!(await armSweepMode('inline', 'instant'))) return finish(`inline mode was not armed: ${NOT_ARMED}`);
  const seededAt = performance.now();
  telemetry.readiness = await tools.seedDemo(demo, teach);
  const demoArmedMs = telemetry.readiness && Math.round(performance.now() - seededAt);
  const { missing } = await tools.missingFrom(literal);
  if (missing) {
    return finish(
      `the demo literal "${literal}" is not typeable here (missing: ${missing}) — a demo-word gap, not a keyboard fault`,
    );
  }

  emptyField();
  const before = await matches();
  tools.clearBeacon();
  const typedLiteral = await typeNatively(literal);
  if (!typedLiteral.sawKeys) {
    result.foregroundLost = true;
    return finish(
      `the injected keys never reached the hook — the foreground was "${report.foreground ?? 'unknown'}"`,
    );
  }
  const literalExpandedChars = (await waitForMatch(before)) ? await waitForBeacon() : null;

  emptyField();
  const beforeWord = await matches();
  tools.clearBeacon();
  await typeNatively(demo.key);
  const fired = await waitForMatch(beforeWord, BARE_WORD_POLLS);
  const bareWordExpandedChars = fired ? await waitForBeacon() : null;
  await wait(200);
  const fact = report.symbols[teach ?? ';'];
  checks.tutorialField = judgeTutorialField({
    demoArmedMs,
    literal,
    typedLiteral: literal,
    typedBareWord: demo.key,
    bareWordMatched: fired || (await matches()) > beforeWord,
    bareWordExpandedChars,
    bareWordDemo: fired ? context.beacon.demo : null,
    bareWordForgiven: bareWordTyped(demo.key, literal),
    nearMissKind: nearMissVerdict(demo.key, literal).kind,
    shape: typedShape(demo.key),
    literalExpandedChars,
    expectedChars: demo.value.length,
    comboHintShown: shouldShowComboHint(fact?.combo ?? null, literal),
    comboHintExpected: ['shift', 'altgr', 'relocated'].includes(fact?.findability ?? ''),
  });

  if (await armSweepMode('inline', 'delimiter')) {
    await wait(400);
    emptyField();
    const baseline = await matches();
    const typed = await typeNatively(`${literal} `);
    const hasFired = await waitForMatch(baseline);
    const now = await tools.diagnostics();
    const data = {
      ...typed,
      style: now?.expansionStyle,
      bufferLen: now?.bufferLen,
      indexSize: now?.indexSize,
      matches: now?.matches,
      misses: now?.misses,
      fieldValue: typedShape(field.value),
    };
    void ask('testSweepLog', {
      message: `${row.id} delimiter: fired=${hasFired} ${JSON.stringify(data)}`,
    });
    checks.delimiter = hasFired
      ? pass(`"${literal}" fired on the following space`, data)
      : fail(`"${literal}" never fired in delimiter style — the space did not close the word`, data);
    // The text of the snippet may still be on the way.
    await wait(400);
  } else checks.delimiter = warn('delimiter style could not be armed', {});

  await armSweepMode('inline', 'instant');
  const value = await tools.seedSuggestDemo(demo, teach);
  /** The popup comes while one types, and goes again when one types on. */
  const popupDuring = async (text: string) => {
    emptyField();
    let isTyped = false;
    const typing = typeNatively(text).finally(() => {
      isTyped = true;
    });
    let seen = await ask('testSuggestState');
    let after = 0;
    await tools.until(400, 50, async () => {
      const popup = await ask('testSuggestState');
      if (popup?.items.length) seen = popup;
      if (isTyped) after += 1;
      return isTyped && (after > 20 || Boolean(seen?.items.length));
    });
    await typing;
    return seen;
  };
  const beginning = `${teach ?? ''}${[...demo.key].slice(0, 2).join('')}`;
  let inline = await popupDuring(beginning);
  // The first popup of all waits for the desktop to tell about its fields.
  if (!inline?.items.length) {
    // What the field held before is forgotten, as after a click.
    await ask('testFeedKeys', { text: '', real: true, resetFirst: true });
    inline = await popupDuring(beginning);
  }
  const recall = await popupDuring(value.split(/\s+/).slice(0, 3).join(' '));
  checks.suggest = judgeSuggest({
    expectSuggestions: true,
    inlineItems: itemsOf(inline),
    recallItems: itemsOf(recall),
    inlineVisible: inline?.visible === true,
    recallVisible: recall?.visible === true,
    expectedKey: demo.key,
  });

  await tools.removeSuggested();

  context.capture = newCapture();
  if (await armSweepMode('hotkey')) {
    field.value = demo.key;
    field.focus();
    field.setSelectionRange(demo.key.length, demo.key.length);
    await wait(200);
    if ((await tools.checkForeground()).ok) await tools.pressHotkey();
    else context.capture.aborted = 'focus was in another window — the hotkey was not pressed';
    const { key, aborted } = context.capture;
    checks.hotkey = judgeHotkey({
      resolvedKey: key,
      expectedKey: demo.key,
      aborted,
      timedOutMs: CAPTURE_MS,
    });
  } else checks.hotkey = warn('hotkey mode could not be armed', {});

  telemetry.diagnostics = await tools.diagnostics();
  return finish();
};
