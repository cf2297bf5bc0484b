/** Types the demo's trigger on one layout, and its word with the hotkey, and reads what stands in the field then. */
import { ask, tell } from '#renderer/foundation/bridge.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { composeLiteral } from '#shared/tutorial/lessonRules.ts';
import { beginRow, chooseDemo, isSteered, noteReport, type SweepRowResult } from './rowResult.ts';
import type { SweepLayoutRow } from './sweepLayouts.ts';
import { createSweepTools, newCapture, type RowContext, type SweepTools } from './sweepTools.ts';
import {
  fail,
  isSameExpansion,
  judgeDecode,
  judgeExpand,
  judgeHotkeyExpand,
  type SweepVerdict,
  skip,
} from './verdicts.ts';

const POLL_MS = 50;
const INLINE_MS = 4000;
const HOTKEY_MS = 6000;
const OWN_LETTERS = { most: 4, least: 3 };

interface Word {
  key: string;
  value: string;
  literal: string;
  teach: string | null;
  /** Made of the keyboard's own letters. */
  isOwn: boolean;
}

interface Situation {
  result: SweepRowResult;
  context: RowContext;
  tools: SweepTools;
  word: Word;
}

const waitForField = async ({ context: { field }, tools }: Situation, value: string, ms: number) => {
  await tools.until(ms / POLL_MS, POLL_MS, () => isSameExpansion(field.value, value));
  return field.value;
};

const waitOutSuppression = ({ tools }: Situation) =>
  tools.until(60, POLL_MS, async () => !(await tools.diagnostics())?.suppressed);

const lostFocus = ({ result }: Situation, title: string | null, rest: string): SweepVerdict => {
  result.foregroundLost = true;
  return skip(`focus was in ${title ? `"${title}"` : 'another window'} — nothing was typed${rest}`);
};

const expandInline = async (situation: Situation): Promise<SweepVerdict> => {
  const { result, context, tools, word } = situation;
  const { missing } = await tools.missingFrom(word.literal);
  if (missing) return skip(`the literal "${word.literal}" is not typeable here (missing: ${missing})`);
  if (!(await tools.armSweepMode('inline', 'instant'))) {
    return fail('inline mode was not armed: production arming never applied', {});
  }
  result.telemetry.readiness = await tools.seedDemo(word, word.teach);
  await waitOutSuppression(situation);
  const { ok, title } = await tools.checkForeground();
  if (!ok) return lostFocus(situation, title, ', so nothing could land there');

  tools.emptyField();
  const before = await tools.diagnostics();
  const baseline = await tools.matches();
  tools.clearBeacon();
  const { error = null } = (await ask('testNativeType', { text: word.literal })) ?? {};
  const fired = await tools.waitForMatch(baseline);
  const fieldValue = await waitForField(situation, word.value, INLINE_MS);
  const after = await tools.diagnostics();
  result.telemetry.diagnostics = after;
  const sawKeys = (after?.totalKeydowns ?? 0) > (before?.totalKeydowns ?? 0);
  if (!sawKeys) result.foregroundLost = true;
  return judgeExpand({
    literal: word.literal,
    expectedValue: word.value,
    fieldValue,
    sawKeys,
    fired,
    error,
    beaconChars: context.beacon.chars,
  });
};

/** Answers whether the captured word was the demo's, and pastes it then. */
const resolveLocally = async ({ context }: Situation): Promise<boolean> => {
  const { key, oldClipboard, captureSeq } = context.capture;
  const row = key ? await ask('lookupResourceForExecution', `-999.${key}`) : null;
  if (!row || !('id' in row) || Number(row.id) !== DEMO_ID) return false;
  const {
    key: found = key ?? '',
    type = 'text',
    value = '',
  } = row as { key?: string; type?: string; value?: string };
  tell('pasteResolvedResource', {
    resource: { id: DEMO_ID, key: found, type, value, updatedAt: (row as { updatedAt?: string }).updatedAt },
    resourceKeyIdentifier: found,
    oldClipboard,
    captureSeq,
    demo: true,
  });
  return true;
};

const expandByHotkey = async (situation: Situation): Promise<SweepVerdict> => {
  const { result, context, tools, word } = situation;
  const { field } = context;
  if (!(await tools.armSweepMode('hotkey'))) {
    return fail('hotkey mode was not armed: production arming never applied', {});
  }
  await tools.seedDemo(word, word.teach);
  const { ok, title } = await tools.checkForeground();
  if (!ok) return lostFocus(situation, title, ' and F9 was not pressed');

  tools.emptyField();
  await ask('testNativeType', { text: word.key });
  await tools.until(30, POLL_MS, () => field.value === word.key);
  const typedWord = field.value;
  context.capture = newCapture();
  const pressed = (await tools.checkForeground()).ok;
  if (pressed) await tools.pressHotkey();
  else result.foregroundLost = true;
  const { key: resolvedKey, aborted } = context.capture;
  const resolvedLocally = await resolveLocally(situation);
  const fieldValue = resolvedLocally ? await waitForField(situation, word.value, HOTKEY_MS) : field.value;
  await tools.wait(600);
  return judgeHotkeyExpand({
    word: word.key,
    typedWord,
    expectedValue: word.value,
    fieldValue,
    pressed,
    ownWord: word.isOwn,
    resolvedKey,
    aborted,
    resolvedLocally,
  });
};

type Chars = Record<string, { altgr: boolean }> | null;

/** In the order of the keyboard. */
const ownLetters = (chars: Chars) =>
  Object.entries(chars ?? {})
    .filter(([char, { altgr }]) => !altgr && /^\p{L}$/u.test(char))
    .slice(0, OWN_LETTERS.most)
    .map(([char]) => char);

export const runExpandRow = async (
  row: SweepLayoutRow,
  context: RowContext,
  signal: AbortSignal,
): Promise<SweepRowResult> => {
  const { result, finish } = beginRow(row, context);
  const { checks } = result;
  const tools = createSweepTools(context, signal);
  const log = (message: string) => void ask('testSweepLog', { message: `${row.id}${message}` });

  const report = await ask('testLayoutAdvice', { seeded: [';'], symbols: [';', '=', ','] });
  noteReport(result, report);
  checks.decode = judgeDecode(row, context.platform, report);
  if (!report?.ok || !report.usable) return finish('the decoder built no usable map for this layout');

  const demo = await chooseDemo(report.category);
  result.steered = isSteered(report.category);
  const teach = report.teachHere ?? report.teach ?? null;
  const { chars, missing } = await tools.missingFrom(demo.key);
  const letters = missing ? ownLetters(chars) : [];
  if (missing && letters.length < OWN_LETTERS.least) {
    return finish(
      `neither the demo word "${demo.key}" (missing: ${missing}) nor 3 of this keyboard's own letters are typeable — nothing to test with`,
    );
  }
  const key = missing ? letters.join('') : demo.key;
  if (missing) {
    log(
      `: the demo word "${demo.key}" is not typeable — testing with "${key}", made of this keyboard's own letters`,
    );
  }
  const literal = composeLiteral({ ...demo, key }, teach, !result.steered);
  result.demo = { key, literal, teach, valueChars: demo.value.length };
  const word = { key, value: demo.value, literal, teach, isOwn: Boolean(missing) };
  const situation: Situation = { result, context, tools, word };

  if (!result.steered) {
    checks.expand = await expandInline(situation);
    log(` inline: ${checks.expand.status} — ${checks.expand.detail}`);
    await waitOutSuppression(situation);
    await tools.wait(1000);
  }
  checks.hotkeyExpand = await expandByHotkey(situation);
  log(` hotkey: ${checks.hotkeyExpand.status} — ${checks.hotkeyExpand.detail}`);

  const tried = [checks.expand, checks.hotkeyExpand].filter((check) => check !== undefined);
  if (tried.some(({ status }) => status === 'pass' || status === 'fail')) return finish();
  return finish(
    tried.find(({ status }) => status === 'skip')?.detail ?? 'nothing was typed on this keyboard',
  );
};
