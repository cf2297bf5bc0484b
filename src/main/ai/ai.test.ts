import { expect, test } from 'vitest';
import { createHotkeys } from '#main/hotkeys/hotkeys.ts';
import { fakeGlobalShortcuts } from '#main/ports/globalShortcuts.fake.ts';
import { atCursor } from './atCursor.ts';
import { createCommandHotkeys } from './commandHotkeys.ts';
import { createCommandList } from './commandList.ts';
import { cleanPastedHtml, withFragmentMarks } from './pastedHtml.ts';

const command = (id: number, keybind?: string, more: object = {}) => ({
  id,
  name: `c${id}`,
  command: 'x',
  keybind,
  ...more,
});

const start = (platform: NodeJS.Platform = 'linux') => {
  let time = 0;
  const shortcuts = fakeGlobalShortcuts();
  const commands = createCommandList(() => time);
  const runs: string[] = [];
  const hotkeys = createCommandHotkeys({
    platform,
    hotkeys: createHotkeys({ shortcuts, refused: () => {} }),
    commands,
    runCommand: (id) => runs.push(`${id}`),
    runEnhance: (accelerator) => runs.push(accelerator),
    now: () => time,
  });
  const replace = (list: unknown) => {
    commands.replace(list);
    hotkeys.bindCommands();
  };
  return { shortcuts, commands, hotkeys, runs, replace, pass: (ms: number) => (time += ms) };
};

test("a command's chord runs it once, while expansion is on, and never takes one of the program's own", () => {
  const { shortcuts, hotkeys, runs, replace, pass } = start();
  replace([
    command(1, 'Ctrl + Shift + K'),
    command(2, 'Alt+C'),
    command(3, 'K+Alt+Control'),
    command(4, 'F8'),
    command(5, 'K'),
  ]);
  expect(shortcuts.bound()).toEqual([]);
  hotkeys.switched({ state: true, hotkey: 'F8', aiEnhanceHotkey: 'CommandOrControl+F7' });
  expect(shortcuts.bound()).toEqual(['CommandOrControl+F7', 'CommandOrControl+Shift+K']);
  const press = () => shortcuts.press('CommandOrControl+Shift+K');
  press();
  press();
  pass(1000);
  press();
  shortcuts.press('CommandOrControl+F7');
  expect(runs).toEqual(['1', '1', 'CommandOrControl+F7']);
  replace([]);
  expect(shortcuts.bound()).toEqual(['CommandOrControl+F7']);
});

test('AI Enhance follows its switch, and leaves Alt+Shift to the Linux desktops', () => {
  const { shortcuts, hotkeys } = start();
  hotkeys.switched({ state: true, aiEnhanceHotkey: 'Shift + Alt + E' });
  expect(shortcuts.bound()).toEqual(['CommandOrControl+Alt+K']);
  hotkeys.profileChanged({ triggersState: { aiEnhanceTrigger: false } });
  expect(shortcuts.bound()).toEqual([]);
  const onWindows = start('win32');
  onWindows.hotkeys.switched({ state: true, aiEnhanceHotkey: 'Shift+Alt+E' });
  expect(onWindows.shortcuts.bound()).toEqual(['Shift+Alt+E']);
});

test('a list that was on its way does not undo a change', () => {
  const { commands, pass } = start();
  commands.upsert(command(1, 'F9', { command: 'new' }));
  pass(3000);
  commands.replace([command(1, 'F9'), command(2), { name: 'without id' }]);
  expect(commands.all().map(({ command: prompt }) => prompt)).toEqual(['new', 'x']);
  pass(3000);
  commands.replace(Array.from({ length: 600 }, (_, id) => command(id + 1)));
  expect([commands.all().length, commands.byId('1')?.command]).toEqual([500, 'x']);
});

test.each([
  ['below the cursor', { x: 1000, y: 100 }, { x: 472, y: 120 }],
  ['above it at the bottom', { x: 1000, y: 1000 }, { x: 472, y: 246 }],
  ['inside at the right', { x: 1900, y: 100 }, { x: 854, y: 120 }],
  ['inside at the left', { x: 5, y: 100 }, { x: 10, y: 120 }],
])('the window comes up %s', (_, cursor, place) => {
  expect(atCursor(cursor, { x: 0, y: 0, width: 1920, height: 1080 })).toEqual({
    ...place,
    width: 1056,
    height: 734,
  });
});

test('an answer is pasted without the wrappers of online documents', () => {
  const wrapped =
    '<meta charset="utf-8"><b style="font-weight: normal" id="docs-internal-guid-1"><p>a <b>b</b></p><br></b>';
  expect(cleanPastedHtml(`${wrapped}<br class="Apple-interchange-newline">`)).toBe('<p>a <b>b</b></p><br>');
  expect(cleanPastedHtml('<i data-slate-fragment="b2xk" lang="en"> data-editor="x"</i>')).toBe(
    '<i lang="en"> data-editor="x"</i>',
  );
  expect(cleanPastedHtml('<style>\tp{}</style><p>\ta ')).toBe('<style>\tp{}</style><p>&#9;a ');
  expect(withFragmentMarks('<p>a</p>')).toBe(
    '<html><body><!--StartFragment--><p>a</p><!--EndFragment--></body></html>',
  );
  expect(withFragmentMarks('<html><body x>a</body></html>')).toBe(
    '<html><body x><!--StartFragment-->a<!--EndFragment--></body></html>',
  );
});
