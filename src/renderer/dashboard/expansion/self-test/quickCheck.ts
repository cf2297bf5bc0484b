/** Whether one layout types the demo's word and its distinctive characters. */
import { ask } from '#renderer/foundation/bridge.ts';
import type { InputLanguageCategory } from '#shared/records.ts';
import { QUICK_CHECK_LAYOUTS, type QuickCheckLayout } from './quickCheckLayouts.ts';
import { chooseDemo, isSteered } from './rowResult.ts';
import { createSweepTools, type RowContext } from './sweepTools.ts';

export interface SweepDisplayRow {
  name: string;
  klid: string;
  category: InputLanguageCategory | null;
  /** Whether typed triggers were tried. */
  inline: boolean;
  status: 'pass' | 'fail' | 'skip' | 'steer';
  detail: string;
}

const LATIN_SIGNS = [';', ',', '/', '.', '-'];
const MATCH_POLLS = 90;

const expectedChars = (
  layout: QuickCheckLayout | undefined,
  category: InputLanguageCategory | null,
  source: string | undefined,
) => {
  const bySource = source && layout?.expectCharsByTis?.[source];
  if (bySource) return bySource;
  return [...(category === 'other' ? LATIN_SIGNS : []), ...(layout?.expectChars ?? [])];
};

export const runQuickLayoutCheck = async (
  name: string,
  klid: string,
  context: RowContext,
  signal: AbortSignal,
): Promise<SweepDisplayRow> => {
  const tools = createSweepTools(context, signal);
  const layout = QUICK_CHECK_LAYOUTS.find((one) => one.klid === klid);
  const isMac = context.platform === 'darwin';
  const source = isMac ? (await ask('testOsCurrentLayout'))?.tis : undefined;
  const category = (await ask('readInputLanguageCategory')) ?? null;
  const answer = (status: SweepDisplayRow['status'], detail: string, inline = true) => ({
    name,
    klid,
    inline,
    status,
    detail,
    category: inline || status === 'steer' ? category : null,
  });

  if (source && layout?.tis.length && !layout.tis.includes(source)) {
    const detail = `layout switch did not activate — OS still on "${source}" (macOS can't TIS-switch this source)`;
    return answer('skip', detail, false);
  }
  if (isSteered(category)) {
    return answer('steer', 'Hotkey-steered (IME / no readable inline keys) — correct behavior', false);
  }
  const { key, value } = await chooseDemo(category);
  if (!(await tools.armSweepMode('inline'))) return answer('fail', 'production arming did not apply');
  await ask('testSeedDemo', { key, value });
  tools.emptyField();
  const { chars, missing } = await tools.missingFrom(key);
  if (missing) {
    const detail = `demo "${key}" not typeable on this layout (missing: ${missing}) — needs a layout-specific demo word`;
    return answer('skip', detail);
  }
  const expected = expectedChars(layout, category, source);
  const lost = expected.filter((char) => !chars?.[char]);
  if (lost.length > 0) {
    const detail = `decode-coverage: layout can't produce distinctive char(s) "${lost.join(' ')}" — a trigger using them would never fire`;
    return answer('fail', detail);
  }

  const type = async (text: string) => {
    const before = await tools.matches();
    tools.clearBeacon();
    const typed = await ask('testNativeType', { text });
    const error = typed?.error ? ` — ${typed.error}` : '';
    return { fired: await tools.waitForMatch(before, MATCH_POLLS), typed, error };
  };
  const word = await type(key);
  if (!word.fired) {
    const untypeable = word.typed?.missing.length ? ` — untypeable: ${word.typed.missing.join(' ')}` : '';
    return answer('fail', `typed ${word.typed?.typed ?? 0} key(s), no expansion${untypeable}${word.error}`);
  }
  const pasted = await tools.waitForBeacon();
  if (pasted === null) {
    const detail = `"${key}" matched, but its paste never reported success (no expansion beacon) — nothing landed`;
    return answer('fail', detail);
  }
  if (pasted !== value.length) {
    const detail = `"${key}" fired but expanded ${pasted} chars, expected ${value.length} (value mismatch — pasted the wrong content)`;
    return answer('fail', detail);
  }

  const lead = (category === 'arabic' ? ['؛', '،'] : [';', ',', '/']).find((char) => chars?.[char]);
  let detail = `typed "${key}"`;
  if (lead) {
    await ask('testSeedDemo', { key, value, prefix: lead });
    tools.emptyField();
    const led = await type(lead + key);
    const count = led.typed?.typed ?? 0;
    if (!led.fired) {
      const text = `bare "${key}" expanded but symbol-led "${lead}${key}" did NOT fire when typed (${count} keys)${led.error}`;
      return answer('fail', text);
    }
    detail += ` + "${lead}${key}" (${count} real keys)`;
  }
  context.field.value = value;
  const decoded = expected.length > 0 ? `; decode-ok: ${expected.join('')}` : '';
  return answer('pass', `${detail} → pasted the ${pasted}-char value${decoded}`);
};
