import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { matcherRig, snippet } from './matcherRig.fake.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

type Rig = ReturnType<typeof matcherRig>;

const typed = async (rig: Rig, text = ';sig') => {
  rig.type(text);
  await rig.settle();
  rig.close();
  return rig;
};

test('every window hears of the expansion, and its use is counted, once the application has its text', async () => {
  const rig = matcherRig({ snippets: [snippet(';sig', { id: 7, value: '<p>Best <b>regards</b></p>' })] });
  rig.type(';sig');
  await vi.advanceTimersByTimeAsync(1);
  expect([rig.named('ExpansionSuccessNotice'), rig.used]).toEqual([[], []]);
  await rig.settle();
  expect(rig.named('ExpansionSuccessNotice')).toEqual([{ chars: 12, mode: 'inline', demo: false }]);
  expect(rig.used).toEqual([7]);
  expect(rig.keys.sent).toEqual([
    Array(4).fill('+backspace -backspace').join(' '),
    '+leftControl +v -v -leftControl',
  ]);
  rig.close();
});

describe('a trigger that needs a window', () => {
  const several = { snippets: [';sig', ';sig'] };
  const fields = { snippets: [snippet(';sig', { value: 'Dear [#name#], [#name.2#] [#no field#]' })] };

  test.each([
    ['several snippets', several],
    ['fields to fill in', fields],
  ])('deletes nothing where there is none: %s', async (_what, options) => {
    const rig = await typed(matcherRig(options));
    expect(rig.field.text).toBe(';sig');
    expect(rig.keys.sent).toEqual([]);
    expect(rig.named('ExpansionSuccessNotice')).toEqual([]);
    expect(rig.matcher.getDiagnostics()).toMatchObject({ matches: 0, pasteInFlight: false });
  });

  test('opens the picker with every snippet, and drops what was typed meanwhile', async () => {
    const openPicker = vi.fn();
    const rig = matcherRig({ ...several, deps: { openPicker } });
    rig.type(';sig');
    await vi.advanceTimersByTimeAsync(10);
    rig.type(';si');
    await rig.settle();
    rig.type('g');
    await rig.settle();
    expect(openPicker).toHaveBeenCalledTimes(1);
    expect(openPicker).toHaveBeenCalledWith({
      resources: [
        expect.objectContaining({ id: 1, key: ';sig' }),
        expect.objectContaining({ id: 2, key: ';sig' }),
      ],
      oldClipboard: 'copied',
      triggerAlreadyRemoved: true,
      expansionPunctuation: null,
    });
    expect(rig.used).toEqual([]);
    rig.close();
  });

  test('deletes nothing once a key came that the hook has yet to tell of', async () => {
    const openPicker = vi.fn();
    const keyPresses = { listen() {}, stop() {}, latest: () => 1 };
    const rig = await typed(matcherRig({ ...several, deps: { openPicker, keyPresses } }));
    expect([rig.field.text, rig.keys.sent]).toEqual([';sig', []]);
    expect(rig.named('ExpansionSuccessNotice')).toEqual([]);
    expect(openPicker).not.toHaveBeenCalled();
  });

  test('opens the fill-in window with the fields', async () => {
    const openReplacement = vi.fn();
    const rig = await typed(matcherRig({ ...fields, deps: { openReplacement } }));
    expect(rig.field.text).toBe('');
    expect(openReplacement).toHaveBeenCalledWith(
      expect.objectContaining({ foundDynamicVariables: ['[#name#]', '[#name.2#]'], fromInlineTyping: true }),
    );
  });
});

describe('a failure is told to every window and to telemetry, and counts no use', () => {
  test('when nothing was pasted', async () => {
    const rig = matcherRig({ snippets: [';sig'] });
    rig.expansionsEnd({ pasted: false, reason: 'paste_error' });
    await typed(rig);
    expect(rig.named('InlineExpansionFailure')).toEqual([{ reason: 'paste_error' }]);
    expect(rig.named('ExpansionSuccessNotice')).toEqual([]);
    expect(rig.reported('expansion_failed')).toEqual([
      { mode: 'inline', reason: 'paste_error', os: 'linux' },
    ]);
    expect(rig.used).toEqual([]);
  });

  test('when the program’s keys reach nobody, with the cause', async () => {
    const diagnosis = { cause: 'win-uipi', messageKey: 'header.elevated', action: 'restart' };
    const rig = matcherRig({ snippets: [';sig'], deps: { diagnoseInjectionBlock: () => diagnosis } });
    const elevated = vi.fn();
    rig.matcher.setOnElevatedBlock(elevated);
    rig.type(';sig');
    rig.hook.running = false;
    await rig.settle();
    expect(rig.named('InlineExpansionFailure')).toEqual([{ reason: 'injection_blocked', ...diagnosis }]);
    expect(elevated).toHaveBeenCalledTimes(1);
    rig.close();
  });

  test('when another window comes to the front before the deletion', async () => {
    const rig = matcherRig({ snippets: [';sig'] });
    rig.deps.output.waitPasteModifiersClear = async () => {
      rig.foreground.front = 2;
    };
    rig.deps.env.ZQ_X11_FAST_PASTE = '0';
    await typed(rig);
    expect(rig.field.text).toBe(';sig');
    expect(rig.named('InlineExpansionFailure')).toEqual([{ reason: 'paste_error' }]);
  });
});

test('a window that comes to the front during a slow deletion loses nothing', async () => {
  const rig = matcherRig({ snippets: [';sig'] });
  rig.deps.env.ZQ_X11_FAST_PASTE = '0';
  const { tapAll } = rig.keys;
  rig.keys.tapAll = (...chords) => {
    tapAll(...chords);
    if (rig.keys.sent.length === 2) rig.foreground.front = 2;
  };
  await typed(rig);
  expect(rig.keys.sent).toEqual(Array(2).fill('+backspace -backspace'));
  expect(rig.named('InlineExpansionFailure')).toEqual([{ reason: 'paste_error' }]);
});

test('a key that the hook reports late still follows the snippet', async () => {
  let pressedAt = 0;
  const keyPresses = { listen() {}, stop() {}, latest: () => pressedAt };
  const rig = matcherRig({ snippets: [';sig'], deps: { keyPresses }, pasteMs: 40 });
  rig.type(';sig');
  await vi.advanceTimersByTimeAsync(20);
  rig.field.text += 'x';
  pressedAt = 7;
  await vi.advanceTimersByTimeAsync(60);
  rig.press({ keycode: 45, time: 7 });
  await rig.settle();
  rig.close();
  expect(rig.field.text).toBe('value of ;sigx');
});

test.each([
  ['enter', 'Hi ;sig\n'],
  ['backspace', 'Hi ;si'],
] as const)('%s while the snippet is on its way leaves the text as it was typed', async (key, text) => {
  const rig = matcherRig({ snippets: [';sig'] });
  rig.type('Hi ;sig');
  await vi.advanceTimersByTimeAsync(20);
  rig[key]();
  await rig.settle();
  rig.close();
  expect([rig.field.text, rig.named('InlineExpansionFailure'), rig.used]).toEqual([text, [], []]);
});

test('a script that can’t steer expansion is left alone', async () => {
  const rig = matcherRig({ snippets: [';sig'] });
  rig.layout.category = 'thai';
  await typed(rig);
  expect(rig.field.text).toBe(';sig');
  expect(rig.logs.join()).toContain('active keyboard category "thai" is Hotkey-steered');
});

test('a right-to-left script has its triggers deleted like any other', async () => {
  const rig = matcherRig({ snippets: [';sig'] });
  rig.layout.category = 'arabic';
  await typed(rig);
  expect(rig.field.text).toBe('value of ;sig');
});

test('characters that survived their deletion are deleted once more', async () => {
  const textBeforeCaret = {
    readLinuxTextBeforeCaret: async (characters: number) => rig.field.text.slice(-characters),
    holdGdbusSpawns() {},
  };
  const rig = matcherRig({
    snippets: [';sig'],
    deps: { env: { ZQ_X11_FAST_PASTE: '0' }, textBeforeCaret },
  });
  rig.type('Hi there ;sig');
  await vi.advanceTimersByTimeAsync(20);
  // The application swallows two of the four.
  rig.field.text += ';s';
  await rig.settle();
  expect(rig.field.text).toBe('Hi there value of ;sig');
  rig.close();
});

describe('an accepted suggestion', () => {
  test('replaces the typed word, whatever trigger it is', async () => {
    const rig = matcherRig({ snippets: [';sig', 'hel'], config: { expansionStyle: 'delimiter' } });
    rig.type('hel');
    rig.matcher.acceptSuggestion('1', 'hel', '');
    await rig.settle();
    expect(rig.field.text).toBe('value of ;sig');
    rig.close();
  });

  test('waits for the key that took it, where that keeps the keyboard', async () => {
    const rig = matcherRig({ snippets: [';sig'], deps: { keepsGrabbedKeyboard: true } });
    rig.type('hel');
    rig.hook.press({ keycode: 15 });
    rig.matcher.acceptSuggestion(1, 'hel', '');
    await vi.advanceTimersByTimeAsync(100);
    expect(rig.field.text).toBe('hel');
    rig.hook.release({ keycode: 15 });
    await rig.settle();
    expect(rig.field.text).toBe('value of ;sig');
    rig.close();
  });

  test('does nothing for a word too long, an unknown snippet, or while another is pasted', async () => {
    const rig = matcherRig({ snippets: [';sig'] });
    rig.matcher.acceptSuggestion(1, 'x'.repeat(49), '');
    rig.matcher.acceptSuggestion(9, 'word', '');
    rig.matcher.acceptSuggestion(1, '', '');
    rig.type(';sig');
    rig.matcher.acceptSuggestion(1, 'word', '');
    await rig.settle();
    expect(rig.expansions).toHaveLength(1);
    rig.close();
  });
});

describe('the tutorial’s demo', () => {
  test('fires as its own snippet, and is reported once it has landed', async () => {
    const rig = matcherRig({ snippets: [';hello'] });
    expect(rig.matcher.demo.arm({ key: 'hello', prefix: ';', value: 'Hello!', bareTwin: true })).toEqual({
      armed: true,
      literal: ';hello',
      indexSize: 2,
    });
    rig.matcher.demo.setAttempt(3);
    rig.type(';hello');
    await vi.advanceTimersByTimeAsync(1);
    const firing = { bare: false, literal: ';hello', attempt: 3 };
    expect(rig.named('DemoFiringEvent')).toEqual([firing]);
    expect(rig.named('ExpansionSuccessNotice')).toEqual([]);
    await rig.settle();
    expect(rig.field.text).toBe('Hello!');
    expect(rig.named('DemoFiredEvent')).toEqual([{ ...firing, pasted: true }]);
    expect(rig.named('ExpansionSuccessNotice')).toEqual([
      { chars: 6, mode: 'inline', demo: true, demoPart: 'symbol' },
    ]);
    rig.type(' hello');
    await rig.settle();
    expect(rig.named('DemoFiringEvent')).toContainEqual({ bare: true, literal: 'hello', attempt: 3 });
    rig.close();
  });

  test('that opens a window is reported when that pastes, whatever fires in between', async () => {
    const rig = matcherRig({ snippets: [';sig'], deps: { openReplacement() {} } });
    rig.matcher.demo.arm({ key: 'hello', prefix: ';', value: 'Hello [#name#]!' });
    rig.type(';hello');
    await rig.settle();
    rig.type(' ;sig');
    await rig.settle();
    expect(rig.named('DemoFiredEvent')).toEqual([]);
    rig.matcher.demo.windowPasted(true);
    rig.matcher.demo.windowPasted(true);
    expect(rig.named('DemoFiredEvent')).toEqual([expect.objectContaining({ pasted: true })]);
    rig.close();
  });

  test('ends after a day', async () => {
    const rig = matcherRig();
    rig.matcher.demo.arm({ key: 'hello', prefix: null, value: 'Hello!' });
    await vi.advanceTimersByTimeAsync(24 * 3600_000);
    rig.setSnippets(';sig');
    expect(rig.matcher.demo.isArmed()).toBe(false);
    expect(rig.matcher.getDiagnostics()).toMatchObject({ hasDemoKey: false, indexSize: 1 });
    rig.close();
  });

  test('tells when its word is typed without the prefix', async () => {
    const rig = matcherRig();
    rig.matcher.demo.arm({ key: 'hello', prefix: ';', value: 'Hello!' });
    rig.matcher.demo.setBareWatch(true);
    rig.type('x Hello hello');
    await rig.settle(1500);
    rig.type('.hello ');
    expect(rig.named('DemoBareWatchedEvent')).toHaveLength(1);
    rig.type('hello');
    expect(rig.named('DemoBareWatchedEvent')).toHaveLength(2);
    rig.close();
  });

  test('with ZQ_TEST_NO_PASTE it reports success and touches nothing', async () => {
    const rig = matcherRig({ deps: { env: { ZQ_TEST_NO_PASTE: '1' } } });
    rig.matcher.demo.arm({ key: 'hello', prefix: ';', value: 'Hello!' });
    await typed(rig, ';hello');
    expect(rig.field.text).toBe(';hello');
    expect(rig.named('DemoFiredEvent')).toEqual([expect.objectContaining({ pasted: true })]);
  });
});

test('nothing typed ever reaches a log or telemetry', async () => {
  const rig = matcherRig({
    snippets: [';secret', ';twice', ';twice', snippet(';gaps', { value: '[#name#]' })],
  });
  for (const text of ['my hidden words ;secret', ' ;twice', ' ;gaps', ' more hidden words']) {
    await rig.typeAt(text, 30);
    await rig.settle();
  }
  rig.expansionsEnd({ pasted: false, reason: 'paste_error' });
  rig.type(' ;secret');
  await rig.settle(10_000);
  rig.matcher.acceptSuggestion(1, 'hidden'.repeat(20), '');
  rig.matcher.getDiagnostics();
  rig.matcher.forceReinitialize('test');
  const written = `${rig.logs.join('\n')}\n${JSON.stringify(rig.reports)}`;
  expect(rig.logs.length).toBeGreaterThan(5);
  expect(written).not.toMatch(/hidden|words|secret|twice|gaps/);
  rig.close();
});

test.each([
  ['who saves right after a trigger gets the snippet', { keycode: 31, ctrlKey: true }, 1],
  ['any other shortcut may have moved the caret: the trigger stays', { keycode: 30, ctrlKey: true }, 0],
])('%s', async (_, shortcut, expanded) => {
  const rig = matcherRig({ snippets: [';sig'] });
  rig.type(';sig');
  await vi.advanceTimersByTimeAsync(5);
  rig.press({ keycode: 29, ctrlKey: true });
  rig.press(shortcut);
  await rig.settle();
  expect(rig.named('ExpansionSuccessNotice')).toHaveLength(expanded);
  rig.close();
});
