import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { COMPOSE_KEY, matcherRig } from './matcherRig.fake.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** Types the text at 100 ms a key and answers what the field then holds. */
const fieldAfter = async (text: string, options: Parameters<typeof matcherRig>[0]) => {
  const rig = matcherRig(options);
  await rig.typeAt(text, 100);
  await rig.settle();
  rig.close();
  return rig.field.text;
};

const V = (trigger: string) => `value of ${trigger}`;

describe('instant style', () => {
  test.each([
    ['fires at the last letter', ['x ;sig y', [';sig']], `x ${V(';sig')} y`],
    ['fires inside a word for a symbol only', ['a;sig asig', [';sig', 'sig']], `a${V(';sig')} asig`],
    ['holds a trigger that may grow: the longer one', [';sig2', [';sig', ';sig2']], V(';sig2')],
    ['holds a trigger that may grow: another letter', [';sigx', [';sig', ';sig2']], `${V(';sig')}x`],
    ['holds a trigger that may grow: a space', [';sig ', [';sig', ';sig2']], `${V(';sig')} `],
    ['holds a trigger that may grow: nothing more', [';sig', [';sig', ';sig2']], V(';sig')],
    ['types delimiters that a trigger holds', ['see e.g now', ['e.g']], `see ${V('e.g')} now`],
    ['keeps the case that a trigger asks for', [';sig ;Sig', [';Sig']], `;sig ${V(';Sig')}`],
  ] as const)('%s', async (_what, [typed, snippets], text) => {
    expect(await fieldAfter(typed, { snippets: [...snippets] })).toBe(text);
  });
});

describe('delimiter style', () => {
  const config = { expansionStyle: 'delimiter' as const };
  test.each([
    ['a space fires and is gone', ';sig x ', {}, `${V(';sig')}x `],
    ['punctuation only when asked for', ';sig, ', {}, ';sig, '],
    ['punctuation stays behind the snippet', ';sig, ', { expandOnPunctuation: true }, `${V(';sig')}, `],
    ['a dot inside a longer trigger fires nothing', 'e.g ', { expandOnPunctuation: true }, V('e.g')],
  ])('%s', async (_what, typed, more, text) => {
    const options = { snippets: [';sig', 'e', 'e.g'], config: { ...config, ...more } };
    expect(await fieldAfter(typed, options)).toBe(text);
  });
});

describe('the typed text ends', () => {
  test.each([
    ['with a click', (rig: ReturnType<typeof matcherRig>) => rig.hook.click()],
    ['with an arrow key', (rig: ReturnType<typeof matcherRig>) => rig.press({ keycode: 57419 })],
    ['with a command', (rig: ReturnType<typeof matcherRig>) => rig.press({ keycode: 46, ctrlKey: true })],
    ['with Enter', (rig: ReturnType<typeof matcherRig>) => rig.press({ keycode: 28 })],
    ['with a key that may do anything', (rig: ReturnType<typeof matcherRig>) => rig.press({ keycode: 63 })],
    ['with Delete', (rig: ReturnType<typeof matcherRig>) => rig.press({ keycode: 3667 })],
    [
      'with the key beside the left Shift',
      (rig: ReturnType<typeof matcherRig>) => rig.press({ keycode: 0x0e46 }),
    ],
    [
      'with a window that comes to the front by itself',
      (rig: ReturnType<typeof matcherRig>) => {
        rig.foreground.front = 2;
      },
    ],
    [
      'with some keys that another window took',
      (rig: ReturnType<typeof matcherRig>) => {
        rig.foreground.front = 2;
        rig.type('x;si');
        rig.foreground.front = 1;
      },
    ],
    [
      'with left Alt and a letter',
      (rig: ReturnType<typeof matcherRig>) => {
        rig.press({ keycode: 56, altKey: true });
        rig.press({ keycode: 33, altKey: true });
      },
    ],
  ])('%s', async (_what, act) => {
    const rig = matcherRig({ snippets: [';sig'] });
    rig.type(';si');
    act(rig);
    rig.type('g');
    await rig.settle();
    expect(rig.expansions).toHaveLength(0);
    rig.type(' ;sig');
    await rig.settle();
    expect(rig.expansions).toHaveLength(1);
    rig.close();
  });
});

test('a trigger fires in a window that came to the front in the midst of a word', async () => {
  const rig = matcherRig({ snippets: [';sig'] });
  rig.type('wor');
  rig.foreground.front = 2;
  rig.type(';sig');
  await rig.settle();
  expect(rig.field.text).toBe(`wor${V(';sig')}`);
  rig.close();
});

test('Backspace, Shift and Caps Lock do not end the typed text', async () => {
  const rig = matcherRig({ snippets: [';sig'] });
  rig.type(';six');
  rig.backspace();
  rig.press({ keycode: 42, shiftKey: true });
  rig.press({ keycode: 58 });
  rig.type('g');
  await rig.settle();
  expect(rig.field.text).toBe(V(';sig'));
  rig.close();
});

test('a Compose sequence is one letter, which no trigger has', async () => {
  const rig = matcherRig({ snippets: [';ss', 's'] });
  rig.type('ab;');
  rig.press({ keycode: COMPOSE_KEY });
  rig.type('ss');
  await rig.settle();
  expect(rig.expansions).toEqual([]);
  rig.type(';ss');
  await rig.settle();
  expect(rig.expansions).toHaveLength(1);
  rig.close();
});

test('AltGr types a letter, and a dead key its accent', async () => {
  const rig = matcherRig({ snippets: [';é', 'cafe', ';´t'] });
  rig.type(';');
  rig.press({ keycode: 3640, altKey: true });
  rig.press({ keycode: 18, altKey: true });
  await rig.settle();
  rig.type(' caf');
  rig.press({ keycode: 41, altKey: true });
  rig.type('e');
  await rig.settle();
  rig.type(' ;');
  rig.press({ keycode: 41, altKey: true });
  rig.type('t');
  await rig.settle();
  expect(rig.expansions.map(({ value }) => value)).toEqual([V(';é'), V('cafe'), V(';´t')]);
  rig.type(' ca');
  rig.press({ keycode: 41, altKey: true });
  rig.press({ keycode: 41, altKey: true });
  rig.type('fe');
  await rig.settle();
  expect(rig.expansions).toHaveLength(3);
  rig.close();
});

test('AltGr types a letter right after a change of windows with the other Alt, too', async () => {
  const rig = matcherRig({ snippets: ['éa'] });
  rig.press({ keycode: 56, altKey: true });
  rig.press({ keycode: 3640, altKey: true });
  rig.press({ keycode: 18, altKey: true });
  rig.type('a');
  await rig.settle();
  expect(rig.expansions).toHaveLength(1);
  rig.close();
});

test('a space with AltGr still held ends the word, as the application shows it', async () => {
  const rig = matcherRig({ snippets: ['sig', ';sig'] });
  const space = () => {
    rig.field.text += ' ';
    rig.press({ keycode: 57, altKey: true });
  };
  rig.type('x');
  space();
  rig.type('sig ;s');
  await rig.settle();
  space();
  rig.type('ig');
  await rig.settle();
  expect(rig.field.text).toBe(`x ${V('sig')} ;s ig`);
  rig.close();
});

test('Enter completes a trigger, unless one was held since the word began', async () => {
  const rig = matcherRig({ snippets: [';sig', ';sig2'] });
  rig.type(';sig');
  rig.enter();
  await rig.settle();
  expect(rig.expansions).toHaveLength(0);
  rig.close();
});

describe('keys typed while a snippet is pasted', () => {
  test('count for the next trigger, and the program hears none of its own', async () => {
    const rig = matcherRig({ snippets: [';one', ';two'], pasteMs: 150 });
    await rig.typeAt(';one ;two ', 50);
    await rig.settle();
    expect(rig.field.text).toBe(`${V(';one')} ${V(';two')} `);
    expect(rig.matcher.getDiagnostics()).toMatchObject({ matches: 2, pasteInFlight: false });
    rig.close();
  });

  test('before the firing begins, they are deleted with the trigger and typed again', async () => {
    const rig = matcherRig({ snippets: [';one', ';two'] });
    rig.type('see ;one and ;two.');
    await rig.settle();
    expect(rig.field.text).toBe(`see ${V(';one')} and ${V(';two')}.`);
    rig.close();
  });

  test('after a click count from there on', async () => {
    const rig = matcherRig({ snippets: [';one', ';two'], pasteMs: 400 });
    await rig.typeAt(';one ;t', 20);
    rig.hook.click();
    await rig.typeAt('wo ;two', 20);
    await rig.settle();
    expect(rig.expansions.map(({ value }) => value)).toEqual([V(';one'), V(';two')]);
    rig.close();
  });

  test('delete nothing where they went in front of the snippet', async () => {
    const rig = matcherRig({ snippets: [';one', ';two'], pasteMs: 300 });
    rig.deps.output.wasOvertaken = () => true;
    await rig.typeAt(';one ;two', 20);
    await rig.settle();
    expect(rig.expansions.map(({ value }) => value)).toEqual([V(';one')]);
    rig.close();
  });

  test('count for nothing where a screen locker has got them, also once it is open again', async () => {
    const rig = matcherRig({ snippets: [';one', ';two'], pasteMs: 400 });
    let isLocked = false;
    rig.deps.isKeyboardGrabbed = () => isLocked;
    await rig.typeAt(';one', 20);
    isLocked = true;
    await rig.typeAt(';two', 20);
    isLocked = false;
    await rig.settle();
    expect(rig.expansions.map(({ value }) => value)).toEqual([V(';one')]);
    rig.close();
  });

  test('a caret that has left the trigger fires nothing and deletes nothing', async () => {
    const rig = matcherRig({ snippets: [';one'] });
    rig.type(';one');
    rig.press({ keycode: 57419 });
    await rig.settle();
    rig.type(' ;one');
    rig.hook.click();
    await rig.settle();
    expect(rig.keys.sent).toEqual([]);
    expect(rig.field.text).toBe(';one ;one');
    rig.close();
  });
});

test('without a layout the US table is read, and that is said once', async () => {
  const rig = matcherRig({ snippets: [';Ab:!'] });
  rig.layout.available = false;
  // The rig's hook names no letters: the table needs them.
  Object.assign(rig.hook.keyCodes, { A: 30, B: 48, Semicolon: 39, 1: 2 });
  rig.matcher.stop();
  rig.matcher.start();
  rig.type(';Ab:!');
  await rig.settle();
  expect(rig.expansions).toHaveLength(1);
  expect(rig.logs.filter((line) => line.includes('US-QWERTY'))).toHaveLength(1);
  rig.close();
});
