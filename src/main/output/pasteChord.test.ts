import { expect, test, vi } from 'vitest';
import { isTerminalName } from './applications.ts';
import { createPasteChords } from './foregroundPasteKeys.ts';
import { PASTE_CHORD_KEYS, selectPasteChord } from './pasteChord.ts';

test.each([
  ['win32', 'notepad.exe', true, 'shift-insert'],
  ['win32', 'notepad.exe', false, 'ctrl-v'],
  ['win32', 'WindowsTerminal.exe', true, 'ctrl-v'],
  ['win32', 'hyper.exe', false, 'ctrl-shift-v'],
  ['linux', 'Tabby', true, 'ctrl-shift-v'],
  ['linux', 'XTerm', true, 'shift-insert'],
  ['linux', null, false, 'ctrl-v'],
  ['win32', 'tabby', true, 'shift-insert'],
] as const)('%s, %s, terminal %s: %s', (platform, name, terminal, chord) => {
  expect(selectPasteChord(platform, name, terminal)).toBe(chord);
});

const chordsIn = (platform: NodeJS.Platform, { name = null as string | null, aboveUs = false } = {}) => {
  const mirror = vi.fn(async () => true);
  const chords = createPasteChords({
    platform,
    getForegroundProcessName: () => name,
    getForegroundLinuxClass: () => name,
    isForegroundTerminal: () => isTerminalName(platform, name),
    primaryMirror: { mirrorClipboardToPrimaryForForeground: mirror },
    isForegroundAboveUs: () => aboveUs,
  });
  return { chords, mirror };
};

test('a terminal on Linux gets the text in its PRIMARY selection too, unless that is left alone', async () => {
  const { chords, mirror } = chordsIn('linux', { name: 'XTerm' });
  expect(await chords.foregroundPasteKeys()).toEqual(PASTE_CHORD_KEYS['shift-insert']);
  await chords.foregroundPasteKeys(true, { primary: false });
  expect(mirror).toHaveBeenCalledTimes(1);
  // There, Ctrl+V turns the page.
  expect(await chordsIn('linux', { name: 'Emacs' }).chords.foregroundPasteKeys()).toEqual(
    PASTE_CHORD_KEYS['shift-insert'],
  );
  const tabby = chordsIn('linux', { name: 'tabby' });
  await tabby.chords.foregroundPasteKeys();
  expect(tabby.mirror).not.toHaveBeenCalled();
});

test('a window with more rights than ours is reported once a chord, and the chord still answered', async () => {
  const { chords } = chordsIn('win32', { name: 'regedit.exe', aboveUs: true });
  const report = vi.fn(() => {
    throw new Error('no window');
  });
  chords.setOnElevatedPasteTarget(report);
  expect(await chords.foregroundPasteKeys()).toEqual(PASTE_CHORD_KEYS['ctrl-v']);
  expect(report).toHaveBeenCalledTimes(1);
});
