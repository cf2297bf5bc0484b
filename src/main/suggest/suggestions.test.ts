import { readdirSync } from 'node:fs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { COMPOSE_KEY, snippet } from '#main/matcher/matcherRig.fake.ts';
import { SHADOW_BLEED } from '#shared/suggest/popupSize.ts';
import { suggestionsRig } from './suggestionsRig.fake.ts';

const SNIPPETS = [
  snippet(';sig', { id: 1, name: 'Signature', value: 'Best regards, Grace' }),
  snippet(';sign', { id: 2, name: 'Sign here', value: 'Please sign here' }),
  snippet(';omw', { id: 3, name: 'Late', value: 'On my way, I will be there in ten minutes' }),
];

let rig: ReturnType<typeof suggestionsRig>;
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
});
afterEach(() => {
  rig.close();
  vi.useRealTimers();
});

const open = (
  ...options: Parameters<typeof suggestionsRig> extends [unknown, ...infer Rest] ? Rest : never
) => {
  rig = suggestionsRig(SNIPPETS, ...options);
  return rig;
};

describe.each([
  ['the desktop first', false],
  ['the hook first', true],
])('keys that reach %s', (_what, hookFirst) => {
  test('Tab puts the snippet in place of the word, and belongs to the desktop again', async () => {
    open({ hookFirst });
    await rig.write('dear all, sig');
    expect(rig.seen()).toEqual(['*Signature', 'Sign here']);
    expect(await rig.press('tab')).toBe(false);
    await rig.rig.settle();
    expect(rig.rig.field.text).toBe('dear all, Best regards, Grace');
    expect(rig.seen()).toBeNull();
    expect(rig.shortcuts.bound()).toEqual([]);
    expect(rig.reports).toEqual(['suggest_popup_shown', 'suggest_popup_accepted', 'accepted']);
  });

  test('Escape silences the word and leaves it a trigger in the making', async () => {
    open({ hookFirst });
    await rig.write(';si');
    expect(rig.seen()).toHaveLength(2);
    await rig.press('esc');
    expect(rig.seen()).toBeNull();
    await rig.write('gx');
    expect(rig.seen()).toBeNull();
    await rig.write(' sig');
    expect(rig.seen()).toHaveLength(2);
  });

  test('arrows choose, round the list, and the word goes on', async () => {
    open({ hookFirst });
    await rig.write('sig');
    await rig.press('down');
    expect(rig.seen()).toEqual(['Signature', '*Sign here']);
    await rig.press('down');
    await rig.press('up');
    expect(rig.seen()).toEqual(['Signature', '*Sign here']);
    await rig.write('n');
    expect(rig.seen()).toEqual(['Sign here', '*Signature']);
    await rig.press('up');
    await rig.press('tab');
    await rig.rig.settle();
    expect(rig.rig.field.text).toBe('Please sign here');
  });
});

test('letters alone may be any word: only a pause brings the list, a prefix brings it at once', async () => {
  open();
  await rig.write('sig', 200);
  expect(rig.seen()).toBeNull();
  await vi.advanceTimersByTimeAsync(200);
  expect(rig.seen()).toHaveLength(2);
  await rig.write(' ;si', 200);
  expect(rig.seen()).toHaveLength(2);
});

test.each(['oneLine', 'needsTab'] as const)(
  'where Tab leads on (%s) only a prefix brings the list',
  async (why) => {
    open();
    rig.field[why] = true;
    await rig.write('sig');
    expect(rig.seen()).toBeNull();
    expect(await rig.press('tab')).toBe(true);
    await rig.write(';si');
    expect(rig.seen()).toHaveLength(2);
  },
);

test('typing on loses no letter, whatever shows, and the last word counts for Tab', async () => {
  open();
  await rig.write('sig');
  await rig.rig.typeAt('n', 10);
  await rig.press('tab');
  await rig.rig.settle();
  expect(rig.rig.field.text).toBe('Best regards, Grace');

  await rig.write(' sig');
  await rig.rig.typeAt('nal ', 10);
  expect(rig.seen()).toBeNull();
  expect(rig.shortcuts.bound()).toEqual([]);
  expect(rig.rig.field.text).toBe('Best regards, Grace signal ');
});

test('a text that is being typed out is completed; a letter more and nothing is deleted', async () => {
  open();
  await rig.write('ok, on my way, I');
  expect(rig.seen()).toEqual(['*Late']);
  expect(rig.window.model?.recall).toEqual({ replaces: 'on my way, I' });
  await rig.rig.typeAt('t', 10);
  await rig.press('tab');
  await rig.rig.settle();
  expect(rig.rig.field.text).toBe('ok, on my way, It');
  expect(rig.reports.at(-1)).toBe('recall_integrity_failed');

  await rig.write('. on my way, I');
  await rig.press('tab');
  await rig.rig.settle();
  expect(rig.rig.field.text).toBe('ok, on my way, It. On my way, I will be there in ten minutes');
});

test('each sign that was typed goes, whatever the style of expansion', async () => {
  open();
  rig.rig.matcher.setConfig({ enabled: true, expansionStyle: 'delimiter', expandOnPunctuation: false });
  await rig.write('ok, on my way, I');
  await rig.press('tab');
  await rig.rig.settle();
  expect(rig.rig.field.text).toBe('ok, On my way, I will be there in ten minutes');
});

test.each<[string, () => void | Promise<void>]>([
  [
    'something was pasted',
    () => {
      rig.rig.press({ keycode: 29, ctrlKey: true });
      rig.rig.press({ keycode: 47, ctrlKey: true });
      rig.rig.field.text += 'the ';
    },
  ],
  [
    'a key typed what the layout does not tell',
    () => {
      rig.rig.press({ keycode: 0 });
      rig.rig.field.text += '€';
    },
  ],
  [
    'another window came to the front',
    () => {
      rig.rig.foreground.front = 2;
      rig.rig.field.text = 'the ';
    },
  ],
  [
    'a snippet was put in',
    async () => {
      await rig.write(';omw ', 1000);
      for (const _ of ';omw ') rig.rig.backspace();
    },
  ],
])('words that are apart since %s are not taken for one text', async (_what, happens) => {
  open();
  await rig.write('on my ');
  await happens();
  const before = rig.rig.field.text;
  await rig.write('way I');
  expect(rig.seen()).toBeNull();
  expect(rig.rig.field.text).toBe(`${before}way I`);
});

test('signs before the word go only when they belong to the trigger', async () => {
  open();
  await rig.write('(sig');
  await rig.press('tab');
  await rig.rig.settle();
  expect(rig.rig.field.text).toBe('(Best regards, Grace');
});

test('stands above the caret, else at the bottom of the window, and follows a late answer', async () => {
  open();
  await rig.write('sig');
  expect(rig.window.at.x).toBe(300 - SHADOW_BLEED);
  expect(rig.window.at.y + rig.window.height - SHADOW_BLEED).toBe(398);
  rig.field.caret = 'refused';
  await rig.write('n');
  expect(rig.window.at).toEqual({ x: 196, y: 500 - rig.window.height - 16 });
});

test('in a window that tells of no caret it does not stand where the caret was in the one before', async () => {
  open();
  await rig.write('sig ');
  rig.rig.foreground.front = 2;
  rig.field.caret = null;
  await rig.write('sig');
  expect(rig.window.at).toEqual({ x: 196, y: 500 - rig.window.height - 16 });
});

test('a password field shows nothing and teaches nothing', async () => {
  open();
  rig.field.password = true;
  for (let time = 0; time < 4; time += 1) await rig.write('correct horse battery staple sig', 0);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(rig.seen()).toBeNull();
  rig.miner.flush();
  expect(readdirSync(rig.folder)).toEqual([]);
});

test.each([
  ['both switches are off', { suggestions: false, recall: false }],
  ['nobody has told yet what is wanted', null],
])('nothing is asked, read or written while %s', async (_what, flags) => {
  open({ flags });
  for (let time = 0; time < 4; time += 1) await rig.write('see you tomorrow morning sig', 500);
  rig.miner.flush();
  expect(rig.seen()).toBeNull();
  expect([rig.field.asked, rig.field.switchedOn]).toEqual([0, 0]);
  expect(rig.coordinator.internals.engine.size).toBe(0);
  expect(readdirSync(rig.folder)).toEqual([]);

  rig.coordinator.setSuggestionFlags({ suggestions: true, recall: true });
  await rig.write(' sig');
  expect(rig.seen()).toHaveLength(2);
});

test('after a sign-out a switch in the tray lets nobody read along', async () => {
  open();
  rig.coordinator.changeSuggestionFlags({ recall: false });
  expect(rig.coordinator.getSuggestionFlags().recall).toBe(false);
  rig.coordinator.forgetFlags();
  rig.coordinator.changeSuggestionFlags({ suggestions: true });
  for (let time = 0; time < 4; time += 1) await rig.write('see you tomorrow morning sig', 500);
  rig.miner.flush();
  expect([rig.seen(), rig.field.asked]).toEqual([null, 0]);
  expect(readdirSync(rig.folder)).toEqual([]);
});

describe('a phrase typed three times', () => {
  const repeat = async (times: number) => {
    for (let time = 0; time < times; time += 1) {
      await rig.write('see you tomorrow morning ', 50);
      if (time < times - 1) rig.rig.enter();
    }
    await vi.advanceTimersByTimeAsync(1500);
  };
  const offered = () => (rig.window.visible ? rig.window.model?.saveOffer?.phrase : null);

  test('is offered once, and Tab hands it over', async () => {
    open();
    await repeat(2);
    expect(offered()).toBeNull();
    await repeat(1);
    expect(offered()).toMatch(/see you tomorrow morning$/);
    await rig.press('tab');
    expect(rig.saved).toHaveLength(1);
    await vi.advanceTimersByTimeAsync(400_000);
    await repeat(3);
    expect(offered()).toBeNull();
  });

  test('waits for the end of a word, goes with the next one, and stays refused', async () => {
    open();
    await repeat(2);
    await rig.write('see you tomorrow morning x', 1500);
    expect(offered()).toBeNull();
    await rig.write(' ', 1000);
    expect(offered()).not.toBeNull();
    await rig.press('esc');
    expect(rig.shortcuts.bound()).toEqual([]);
    await vi.advanceTimersByTimeAsync(400_000);
    await repeat(4);
    expect(offered()).toBeNull();
  });

  test('does not flash up between two words of somebody who writes on', async () => {
    open();
    await repeat(2);
    await rig.write('see you tomorrow morning ', 50);
    let seen = 0;
    for (const char of 'and we go on as we do it at a day so it is ') {
      await rig.rig.typeAt(char, 150);
      if (rig.window.visible) seen += 1;
    }
    expect(seen).toBe(0);
    await vi.advanceTimersByTimeAsync(1000);
    expect(offered()).toMatch(/see you tomorrow morning$/);
  });

  test('is whole also where a command ends it', async () => {
    open();
    for (let time = 0; time < 3; time += 1) {
      await rig.write('see you tomorrow morning', 50);
      rig.rig.press({ keycode: 28, ctrlKey: true });
      await vi.advanceTimersByTimeAsync(1500);
    }
    expect(offered()).toMatch(/morning$/);
  });

  test('is not learnt with a letter that nobody can tell', async () => {
    open();
    for (let time = 0; time < 3; time += 1) {
      await rig.write('meet me in the caf');
      rig.rig.press({ keycode: COMPOSE_KEY });
      await rig.write("'e tomorrow morning at ten ", 50);
      rig.rig.enter();
    }
    await vi.advanceTimersByTimeAsync(1500);
    expect(offered()).toBe('tomorrow morning at ten');
  });

  test('is not learnt where nobody can tell a password field', async () => {
    open();
    rig.field.password = null;
    await repeat(4);
    expect(offered()).toBeNull();
    await rig.write('sig');
    expect(rig.seen()).toHaveLength(2);
  });

  test('is not offered in a password field', async () => {
    open();
    await repeat(2);
    await rig.write('see you tomorrow morning ', 50);
    rig.field.password = true;
    await vi.advanceTimersByTimeAsync(2000);
    expect(offered()).toBeNull();
  });

  test('is not offered while the feature is off', async () => {
    open({ flags: { phraseDiscovery: false } });
    await repeat(4);
    expect(offered()).toBeNull();
    expect(rig.coordinator.isMining()).toBe(false);
  });
});

describe('the popup goes, and its keys with it,', () => {
  test.each([
    ['when its window is gone', () => rig.loseWindow()],
    ['with a click elsewhere', () => rig.rig.hook.click()],
    ['when nothing happens for long', () => vi.advanceTimersByTimeAsync(12_500)],
    ['when it is turned off', () => rig.coordinator.turnOffFromRenderer('suggestions')],
    ['when the account is gone', () => rig.coordinator.forgetFlags()],
    ['when the program ends', () => rig.coordinator.teardownSuggestions()],
    ['with another key', () => rig.rig.enter()],
  ])('%s', async (_what, end) => {
    open();
    await rig.write('sig');
    expect(rig.shortcuts.bound()).toEqual(['Tab', 'Escape', 'Up', 'Down']);
    await end();
    await vi.advanceTimersByTimeAsync(200);
    expect(rig.seen()).toBeNull();
    expect(rig.shortcuts.bound()).toEqual([]);
  });
});

test('a click right after a letter leaves nothing to come up where the caret is now', async () => {
  open();
  await rig.write('sig', 0);
  rig.rig.hook.click();
  await vi.advanceTimersByTimeAsync(500);
  expect(rig.seen()).toBeNull();
});

test('the end of the word ends the list, however soon it follows an arrow', async () => {
  open();
  await rig.write('sig');
  rig.coordinator.onPopupKey('down');
  rig.rig.type(' ');
  expect(rig.seen()).toBeNull();
});

describe('where a helper reads the keyboard', () => {
  test('it keeps the keys, and gives them back', async () => {
    open();
    rig.hooks.setWaylandPopupMode(true);
    await rig.write('sig');
    expect([rig.helper.told, rig.shortcuts.bound()]).toEqual([['on true'], []]);
    expect(rig.hooks.handleWaylandPopupKey('down')).toBe(true);
    expect(rig.hooks.handleWaylandPopupKey('tab')).toBe(true);
    expect(rig.helper.told.at(-1)).toBe('off');
    await rig.rig.settle();
    expect(rig.rig.field.text).toBe('Please sign here');
  });

  test('a Tab that reached the application goes with the word, an arrow ends the popup', async () => {
    open();
    rig.helper.grabs = false;
    rig.hooks.setWaylandPopupMode(true);
    await rig.write('sig');
    rig.rig.field.text += '\t';
    expect(rig.hooks.handleWaylandPopupKey('tab')).toBe(true);
    await rig.rig.settle();
    expect(rig.rig.field.text).toBe('Best regards, Grace');
    await rig.write(' sig');
    expect(rig.hooks.handleWaylandPopupKey('up')).toBe(false);
    expect(rig.seen()).toBeNull();
  });
});

test('a press on a row takes that one; on a row that has just gone, nothing', async () => {
  open();
  await rig.write('sig');
  rig.rig.hook.click();
  rig.coordinator.acceptFromRenderer(3);
  expect(rig.rig.expansions).toEqual([]);
  rig.coordinator.acceptFromRenderer(2);
  await rig.rig.settle();
  expect(rig.rig.expansions.map(({ value }) => value)).toEqual(['Please sign here']);
});
