import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { fakeLayoutMap } from '#main/layout/layouts.fake.ts';
import { buildFakeLayout, charMapOf, FAKE_LAYOUTS } from '#main/layout/testLayouts.ts';
import { linuxLayouts, restoring } from './osLayouts.ts';
import { readSweepConfig } from './sweepConfig.ts';
import { writeReport } from './sweepOutput.ts';
import { typeNatively } from './typing.ts';
import { parseLayouts, parseSubstitutes } from './windowsRegistry.ts';

test('a run is set by its environment', () => {
  expect(readSweepConfig({}, '1.0')).toMatchObject({ autorun: false, tiers: ['0', '1'], timeoutMin: 90 });
  const env = { ZQ_SWEEP_TIERS: ' , ', ZQ_SWEEP_LAYOUTS: 'us, ,de ', ZQ_SWEEP_TIMEOUT_MIN: '0' };
  expect(readSweepConfig(env, '1.0')).toMatchObject({
    tiers: ['0', '1'],
    layouts: ['us', 'de'],
    timeoutMin: 0,
  });
});

test('a report stays in its folder, whatever its name', async () => {
  expect(await writeReport({}, 'a.json', {})).toEqual({ ok: false, error: 'ZQ_SWEEP_OUT not set' });
  const folder = mkdtempSync(join(tmpdir(), 'sweep-'));
  const { file } = await writeReport({ ZQ_SWEEP_OUT: join(folder, 'new') }, '../../a b.json', { x: 1 });
  expect(file).toBe(join(folder, 'new', '.._.._a_b.json'));
  expect(JSON.parse(readFileSync(file!, 'utf8'))).toEqual({ x: 1 });
  rmSync(folder, { recursive: true });
});

test('X11 changes its layout by setxkbmap, and goes back to the one before', async () => {
  const calls: string[] = [];
  const layouts = linuxLayouts(async (program, args) => {
    calls.push([program, ...args].join(' '));
    const isKnown = !args.includes('xx');
    return { code: isKnown ? 0 : 1, stdout: 'layout:     de\nvariant:    nodeadkeys\n', stderr: '' };
  });
  expect(await layouts.current()).toEqual({ platform: 'linux', xkb: 'de', xkbVariant: 'nodeadkeys' });
  expect(await layouts.activate({ xkb: 'az', xkbVariant: 'cyrillic' })).toMatchObject({ ok: true });
  expect(await layouts.activate({ xkb: 'xx' })).toMatchObject({ ok: false, error: 'setxkbmap exit 1' });
  expect(await layouts.activate({})).toMatchObject({ error: 'no xkb code for this layout' });
  await layouts.reset({});
  expect(calls.slice(1)).toEqual([
    'setxkbmap -layout az -variant cyrillic',
    'setxkbmap -layout xx',
    'setxkbmap -layout us',
  ]);
});

test('a self-test that is broken off leaves the layout as it was', async () => {
  const calls: string[] = [];
  const run = async (_program: string, args: string[]) => {
    calls.push(args.join(' '));
    return { code: 0, stdout: 'layout: de\n', stderr: '' };
  };
  const layouts = restoring(linuxLayouts(run));
  await layouts.activate({ xkb: 'fr' });
  await layouts.activate({ xkb: 'us' });
  layouts.stop();
  layouts.stop();
  expect(calls).toEqual(['-query', '-layout fr', '-layout us', '-layout de']);
});

test('text is typed by the first key that has each character; what has none is told', async () => {
  const chars = charMapOf(fakeLayoutMap('de'));
  expect(chars.get(';')).toMatchObject({ shift: true, altgr: false });
  expect(chars.get('@')).toMatchObject({ shift: false, altgr: true });
  const pressed: number[] = [];
  const needs = { chars, focus() {}, obstacle: () => null };
  const press = async ({ sc }: { sc: number }) => pressed.push(sc) > 0;
  expect(await typeNatively('aя;я', { ...needs, press })).toEqual({ typed: 2, missing: ['я', 'я'] });
  expect(pressed).toEqual([38, 59]);
  expect((await typeNatively('a', { ...needs, press: null })).error).toMatch(/XTest/);
});

test('made-up layouts put each sign on a key of its own', () => {
  expect(FAKE_LAYOUTS.size).toBe(167);
  const german = buildFakeLayout('de')!;
  expect(german.charToEvent.get(',')).toEqual({ keycode: 768, shift: false, altgr: false });
  expect(german.charToEvent.get(';')).toEqual({ keycode: 769, shift: true, altgr: false });
  expect(german.charToEvent.get(' ')?.keycode).toBe(770);
  expect(buildFakeLayout('xx')).toBeNull();
});

test('the registry of Windows tells its layouts and what the user has put in their place', () => {
  const key = 'HKEY_LOCAL_MACHINE\\SYSTEM\\CurrentControlSet\\Control\\Keyboard Layouts';
  const output = `\r\n${key}\\00000407\r\n    Layout Text    REG_SZ    German\r\n\r\n${key}\\0000040C\r\n    Layout Text    REG_SZ    French (Legacy)\r\n`;
  expect(parseLayouts(output)).toEqual([
    { klid: '00000407', text: 'German' },
    { klid: '0000040C', text: 'French (Legacy)' },
  ]);
  expect(parseSubstitutes('  00000409    REG_SZ    00010409\r\n  other REG_SZ x')).toEqual({
    '00000409': '00010409',
  });
});
