import { expect, test, vi } from 'vitest';
import { loadUiaAddon, type UiaAddon, uiaAddonFiles } from '../ports/windows/uiaAddon.ts';
import { createContextEngine } from './contextEngine.ts';
import type { MacFieldReader } from './contextEngineMac.ts';

const mac = {
  peekMacContext: () => ({ value: 'a b', selection: ' ' }),
  selectParagraphMac: () => ({ applied: true, text: 'a b' }),
  macCaretRect: () => ({ x: 1, y: 2, width: 0, height: 16 }),
  macFocusedFieldIsPassword: () => true,
} as MacFieldReader;

const engineOn = (platform: NodeJS.Platform, addon: UiaAddon | null = null) =>
  createContextEngine({ platform, loadAddon: () => addon, mac });

const addon = (answers: { caret?: object; context?: object }): UiaAddon => ({
  selectParagraphAroundCaret: () => ({ applied: true, text: 'whole line' }),
  getCaretRect: () => answers.caret,
  readFocusedContext: () => answers.context,
});

test('macOS answers through its own reader, other systems without the add-on not at all', async () => {
  const onMac = engineOn('darwin');
  expect(onMac.getCaretRectPhysical()).toMatchObject({ x: 1, source: 'caret' });
  expect(onMac.focusedFieldIsPassword()).toBe(true);
  expect(await onMac.acquireTarget(async () => 'x')).toEqual({ text: 'a b', method: 'uia' });
  for (const platform of ['linux', 'win32'] as const) {
    const engine = engineOn(platform);
    expect([engine.getCaretRectPhysical(), engine.peekContext(), engine.focusedFieldIsPassword()]).toEqual([
      null,
      null,
      false,
    ]);
    expect(await engine.acquireTarget(async () => ' kept ')).toEqual({ text: ' kept ', method: 'keyboard' });
  }
});

test("the add-on's answers are taken as far as they make sense", () => {
  const caret = { ok: true, x: 'no', y: 5, height: 16, fontSize: 0, fieldX: 3, fieldWidth: 0 };
  expect(engineOn('win32', addon({ caret })).getCaretRectPhysical()).toEqual({
    x: 0,
    y: 5,
    width: 0,
    height: 16,
    source: 'field',
  });
  expect(engineOn('win32', addon({ caret: { ...caret, ok: false } })).getCaretRectPhysical()).toBeNull();
});

test('a password field tells nothing', async () => {
  const engine = engineOn('win32', addon({ context: { ok: true, isPassword: true, selection: 'secret' } }));
  expect([engine.peekContext(), engine.focusedFieldIsPassword()]).toEqual([null, true]);
  expect(await engine.acquireTarget(async () => '')).toEqual({ text: 'whole line', method: 'uia' });
});

test("the user's own selection comes first, and failures go on to the next way", async () => {
  const selected = addon({ context: { ok: true, selection: 'mine' } });
  expect(await engineOn('win32', selected).acquireTarget(async () => '')).toEqual({
    text: 'mine',
    method: 'existing-selection',
  });
  const failing: UiaAddon = {
    selectParagraphAroundCaret() {
      throw new Error('no');
    },
  };
  const target = await engineOn('win32', failing).acquireTarget(() => Promise.reject(new Error('no')));
  expect(target).toEqual({ text: '', method: 'none' });
});

test('the add-on is the first file that offers its work, never one from the working folder once installed', () => {
  const places = { script: '/p/main', application: '/p', resources: '/r', working: '/w' };
  const files = uiaAddonFiles({ ...places, isPackaged: true });
  expect(files.some((file) => file.startsWith('/w'))).toBe(false);
  expect(uiaAddonFiles({ ...places, isPackaged: false })).toHaveLength(files.length + 2);
  const load = vi.fn((file: string) => (file === files[2] ? addon({}) : {}));
  expect(loadUiaAddon(files, load)).not.toBeNull();
  expect(load).toHaveBeenCalledTimes(3);
});
