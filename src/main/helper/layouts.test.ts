import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { commandLine } from './commandLine.ts';
import { detectWaylandKeyboardLayouts } from './desktopLayouts.ts';
import { layoutWords } from './layoutFeed.ts';

let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'home-'));
  mkdirSync(join(home, '.config'));
});
afterEach(() => rmSync(home, { recursive: true }));

const GNOME = "[('xkb', 'us'), ('ibus', 'anthy'), ('xkb', 'de+nodeadkeys')]\n";
const kde = (use: boolean) =>
  `[Other]\nLayoutList=fr\n[Layout]\nLayoutList=us,ru\nOptions=grp:alt_shift_toggle\nUse=${use}\nVariantList=,\n`;
const SYSTEM = '   System Locale: LANG=C.UTF-8\n      X11 Layout: gb\n       X11 Model: pc105\n';

/** The command to the helper for what the desktop's tools answer. */
const fed = async (outputs: Record<string, string>) => {
  const found = await detectWaylandKeyboardLayouts(async (command, words) => {
    const output = outputs[words.at(-1)!] ?? outputs[command];
    if (output === undefined) throw new Error(`no ${command}`);
    return output;
  }, home);
  return found && commandLine(['set-layout', ...layoutWords(found)]);
};

it('hears of the layouts from the first source that knows', async () => {
  expect(await fed({})).toBeNull();
  expect(await fed({ localectl: SYSTEM })).toBe('set-layout gb');
  expect(await fed({ localectl: SYSTEM.replace('gb', '(unset)') })).toBeNull();
  writeFileSync(join(home, '.config', 'kxkbrc'), kde(false));
  expect(await fed({ gsettings: '@a(ss) []\n', localectl: SYSTEM })).toBe('set-layout gb');
  writeFileSync(join(home, '.config', 'kxkbrc'), kde(true));
  expect(await fed({ localectl: SYSTEM })).toBe('set-layout us,ru - grp:alt_shift_toggle');
  expect(await fed({ gsettings: GNOME })).toBe('set-layout us,de ,nodeadkeys');
  const options = "['grp:win_space_toggle', 'ctrl:nocaps', 'compose:ralt']";
  expect(await fed({ gsettings: GNOME, 'xkb-options': options })).toBe(
    'set-layout us,de ,nodeadkeys ctrl:nocaps,compose:ralt',
  );
});
