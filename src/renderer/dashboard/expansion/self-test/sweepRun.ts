/** Walks through the keyboard layouts one after the other, and writes down what each has shown. */
import { ask } from '#renderer/foundation/bridge.ts';
import { pause } from '#shared/pause.ts';
import { errorMessage } from '#shared/plainError.ts';
import type { SweepConfig } from '#shared/selfTest.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { runDecodeRow } from './decodeRow.ts';
import { runExpandRow } from './expandRow.ts';
import type { SweepDisplayRow } from './quickCheck.ts';
import { emptyResult, type SweepRowResult } from './rowResult.ts';
import { LINUX_BILINGUAL_ROWS, layoutsFor, SWEEP_LAYOUTS, type SweepLayoutRow } from './sweepLayouts.ts';
import type { RowContext } from './sweepTools.ts';
import {
  judgeTier2,
  runStatus,
  type SweepStatus,
  type SweepSummary,
  summarize,
  type Tier2Verdict,
} from './verdicts.ts';

const ROW_MS = 90_000;
const MOST_FOCUS_LOSSES = 3;

export interface SweepReport {
  schema: 1;
  os: string;
  guest: { osVersion: string; sessionType: string };
  appVersion: string;
  startedAt: string;
  finishedAt: string;
  tiers: string[];
  runStatus: SweepStatus;
  summary: SweepSummary;
  layouts: SweepRowResult[];
  tier2: Tier2Verdict[];
  escapedEvents: string[];
}

export interface SweepView {
  progress(now: { i: number; total: number; name: string } | null): void;
  row(row: SweepDisplayRow): void;
  result(result: { ok: boolean; text: string }): void;
}

export interface SweepRun {
  context: RowContext;
  view: SweepView;
  isStopped(): boolean;
  /** Engine events that should never come. */
  escapedEvents: string[];
}

const log = (message: string) => void ask('testSweepLog', { message });

interface Target {
  name: string;
  klid?: string;
  xkb?: string;
  xkbVariant?: string;
  tis: readonly string[];
}

export const switchLayout = async ({ klid, xkb, xkbVariant, tis }: Target) => {
  const sources = tis.length > 0 ? tis : [''];
  let answer = { ok: false, error: 'not installed on this machine' };
  // macOS has several names for one layout: the first that is there will do.
  for (const source of sources) {
    const given = await ask('testOsActivateLayout', { klid, xkb, xkbVariant, tis: source });
    answer = { ok: given?.ok === true, error: given?.error ?? '' };
    if (answer.ok) break;
  }
  return answer;
};

/** Against its own time limit; a row that is late is stopped before the next one starts. */
const runRow = async (row: SweepLayoutRow, { context }: SweepRun, mode: string) => {
  const late = new AbortController();
  const run = mode === 'expand' ? runExpandRow : runDecodeRow;
  const running = run(row, context, late.signal);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), ROW_MS);
  });
  const result = await Promise.race([running, timeout]);
  clearTimeout(timer);
  if (!result) {
    late.abort();
    await Promise.race([running.catch(() => {}), pause(5000)]);
  }
  return result;
};

const sameKlid = (active: string | undefined, wanted: string, substitutes: Record<string, string>) =>
  active?.toLowerCase() === wanted.toLowerCase() ||
  (active !== undefined && substitutes[wanted.toLowerCase()] === active.toLowerCase());

const unlisted = (layouts: { klid: string; text: string }[]) => {
  const listed = new Set([...SWEEP_LAYOUTS, ...LINUX_BILINGUAL_ROWS].map(({ klid }) => klid?.toLowerCase()));
  return layouts.filter(({ klid }) => !listed.has(klid.toLowerCase()));
};

const changeTo = async (row: SweepLayoutRow, at: string, os: string, substitutes: Record<string, string>) => {
  let answer = await switchLayout(row);
  if (!answer.ok && os !== 'darwin') {
    await ask('testFocusWindow');
    await pause(1200);
    answer = await switchLayout(row);
    log(`${at} — switch retried: ${answer.ok ? 'applied' : answer.error}`);
  }
  if (!answer.ok || os !== 'win32' || !row.klid) return answer;
  let active = (await ask('testOsCurrentLayout'))?.klid;
  if (!sameKlid(active, row.klid, substitutes)) {
    await ask('testFocusWindow');
    await pause(800);
    await switchLayout(row);
    await pause(300);
    active = (await ask('testOsCurrentLayout'))?.klid;
  }
  if (sameKlid(active, row.klid, substitutes)) return answer;
  return { ok: false, error: `the OS kept ${active ?? 'an unknown layout'} active instead of ${row.klid}` };
};

/** What Windows has beyond the table is only decoded: the system's own layout stays. */
const decodeOthers = async ({ view, isStopped }: SweepRun): Promise<Tier2Verdict[]> => {
  const registry = (await ask('testWinListLayouts')) ?? [];
  const others = unlisted(registry);
  log(`tier 2: ${registry.length} layouts in the registry, ${others.length} beyond tiers 0/1`);
  const verdicts: Tier2Verdict[] = [];
  for (const [index, { klid, text }] of others.entries()) {
    if (isStopped()) break;
    view.progress({ i: index + 1, total: others.length, name: `${text} (${klid})` });
    if (!(await ask('testLoadWinLayout', klid))) {
      verdicts.push({ klid, text, status: 'skip', detail: 'could not be loaded for decode on this machine' });
      continue;
    }
    const symbols = [';', '=', ','];
    const report = await ask('testLayoutAdvice', { seeded: [';'], symbols });
    let verdict = judgeTier2(klid, text, report);
    const advice = report?.adviceHere;
    if (verdict.status === 'pass' && advice?.decided && advice.needsHeal) {
      const after = (await ask('testLayoutAdvice', { seeded: [advice.newPrefix], symbols }))?.adviceHere;
      if (after && (!after.decided || after.needsHeal)) {
        const detail = `the heal does not converge after "${advice.newPrefix}"`;
        verdict = { ...verdict, status: 'fail', detail };
      }
    }
    verdicts.push(verdict);
    if (verdict.status === 'fail') log(`tier 2 FAIL ${klid} ${text}: ${verdict.detail}`);
  }
  await ask('testClearForcedLayout');
  const count = (status: string) => verdicts.filter((one) => one.status === status).length;
  log(
    `tier 2 done: ${count('pass')} pass / ${count('warn')} warn / ${count('fail')} fail / ${count('skip')} skip`,
  );
  return verdicts;
};

const displayRow = (row: SweepLayoutRow, result: SweepRowResult): SweepDisplayRow => {
  const checks = Object.entries(result.checks);
  const failed = checks.find(([, { status }]) => status === 'fail');
  const detail = failed
    ? `${failed[0]}: ${failed[1].detail}`
    : (result.skipped ?? checks.find(([, check]) => check.detail)?.[1].detail ?? '');
  return {
    name: row.name,
    klid: row.klid ?? row.id,
    category: result.category,
    inline: !result.steered,
    status: result.status === 'warn' ? 'pass' : result.status,
    detail,
  };
};

const walk = async (
  run: SweepRun,
  rows: SweepLayoutRow[],
  config: SweepConfig,
  report: SweepReport,
  substitutes: Record<string, string>,
) => {
  const { view, isStopped } = run;
  let focusLosses = 0;
  for (const [index, row] of rows.entries()) {
    if (isStopped()) return;
    const at = `[${index + 1}/${rows.length}] ${row.id}`;
    const show = (status: 'skip' | 'fail', detail: string) =>
      view.row({ name: row.name, klid: row.klid ?? row.id, category: null, inline: false, status, detail });
    view.progress({ i: index + 1, total: rows.length, name: row.name });
    log(`${at} — switching`);
    const switched = await changeTo(row, at, report.os, substitutes);
    if (!switched.ok) {
      const skipped = switched.error || 'not installed on this machine';
      report.layouts.push({ ...emptyResult(row), skipped });
      show('skip', skipped);
      continue;
    }
    await pause(550);
    const result = await runRow(row, run, config.mode);
    if (!result) {
      const failDetail = 'the row did not finish within 90s';
      report.layouts.push({ ...emptyResult(row), status: 'fail', durationMs: ROW_MS, failDetail });
      show('fail', 'row timed out');
      continue;
    }
    focusLosses = result.foregroundLost ? focusLosses + 1 : 0;
    const { status, skipped, durationMs } = result;
    log(`${at} — ${status}${skipped ? ` (${skipped})` : ''} in ${durationMs} ms`);
    report.layouts.push(result);
    view.row(displayRow(row, result));
    if (status === 'fail') await ask('testScreenshot', { name: `${row.id}-fail` });
    if (focusLosses >= MOST_FOCUS_LOSSES) {
      report.runStatus = 'FOREGROUND_LOST';
      return;
    }
  }
};

const registryRows = async ({ layouts }: SweepConfig): Promise<SweepLayoutRow[]> => {
  const wanted = layouts.map((id) => id.toLowerCase());
  return unlisted((await ask('testWinListLayouts')) ?? [])
    .map(({ klid, text }) => ({
      id: klid.toLowerCase(),
      name: text,
      tier: 2 as const,
      klid,
      tis: [],
      unsurveyed: true,
    }))
    .filter(({ id }) => wanted.length === 0 || wanted.includes(id));
};

export const runSweep = async (run: SweepRun, config: SweepConfig): Promise<SweepReport> => {
  const { context, view, escapedEvents } = run;
  const os = context.platform;
  const tiers = config.tiers ?? ['0', '1'];
  const isDecode = config.mode === 'decode';
  const rows = layoutsFor(os, tiers, config.layouts ?? []);
  if (os === 'win32' && tiers.includes('2') && !isDecode) rows.push(...(await registryRows(config)));
  log(`sweep: platform="${os}" -> ${rows.length} layout(s): ${rows.map(({ id }) => id).join(' ')}`);

  const report: SweepReport = {
    schema: 1,
    os,
    guest: { osVersion: config.osVersion ?? '', sessionType: config.sessionType ?? '' },
    appVersion: config.appVersion ?? '',
    startedAt: new Date().toISOString(),
    finishedAt: '',
    tiers,
    runStatus: 'PASS',
    summary: summarize([]),
    layouts: [],
    tier2: [],
    escapedEvents: [],
  };
  await ask('testClearFakeLayout');
  await ask('testClearForcedLayout');
  const before = (await ask('testOsCurrentLayout')) ?? { platform: os };
  const substitutes = os === 'win32' ? ((await ask('testWinSubstitutes')) ?? {}) : {};
  try {
    await ask('testFocusWindow');
    await pause(1500);
    if (before.klid) await ask('testOsActivateLayout', { klid: before.klid });
    await pause(400);
    await walk(run, rows, config, report, substitutes);
    const goesOn = !run.isStopped() && report.runStatus !== 'FOREGROUND_LOST';
    if (os === 'win32' && isDecode && tiers.includes('2') && goesOn) report.tier2 = await decodeOthers(run);
  } catch (error) {
    log(`the sweep broke off: ${errorMessage(error)}`);
    report.runStatus = 'FAIL';
  }

  await ask('testOsResetLayout', before);
  // The library is as it was, and nothing of the lesson fires any more.
  await ask('disarmTutorialDemo');
  await ask('deleteCachedResource', { id: DEMO_ID });
  const brokeOff = report.runStatus === 'FAIL';
  report.finishedAt = new Date().toISOString();
  report.summary = summarize(report.layouts);
  report.escapedEvents = [...new Set(escapedEvents)];
  if (report.runStatus !== 'FOREGROUND_LOST') {
    const status = runStatus(report.summary, report.escapedEvents, false);
    const hasFailed = brokeOff || report.tier2.some((one) => one.status === 'fail');
    report.runStatus = hasFailed ? 'FAIL' : status;
  }
  const written = await ask('testWriteReport', { name: 'report.json', json: report });
  const { pass, warn, fail, steer, skip } = report.summary;
  const file = written?.ok ? `report ${written.file}` : `report NOT written: ${written?.error}`;
  log(
    `${report.runStatus} — ${pass} pass / ${warn} warn / ${fail} fail / ${steer} steer / ${skip} skip; ${file}`,
  );
  view.progress(null);
  view.result({
    ok: report.runStatus === 'PASS',
    text: `${report.runStatus} — ${pass} passed · ${warn} warned · ${fail} failed · ${steer} steered · ${skip} skipped`,
  });
  return report;
};
