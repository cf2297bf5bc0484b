import { isDeepStrictEqual } from 'node:util';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { waitUntil } from '../../src/shared/waitUntil.ts';
import { type Display, startDisplay } from '../harness/display.ts';
import { startMatcher } from '../harness/matcher.ts';
import { openRealKeys } from '../harness/realKeys.ts';
import { type BrowserPage, openBrowserPage } from '../harness/targets.ts';
import { type TypedText, watchTypedText } from '../harness/typedText.ts';

let display: Display;
let browser: BrowserPage;
let typed: TypedText;
let pressChord: (chord: string) => number;

beforeAll(async () => {
  display = await startDisplay();
  pressChord = openRealKeys(display);
  [browser, typed] = await Promise.all([openBrowserPage(display), watchTypedText(display)]);
});
afterAll(async () => {
  await Promise.all([browser.stop(), typed.stop()]);
  await display.stop();
});
beforeEach(async () => {
  await browser.textarea.focus();
  await press('escape');
});

/** One after the other: a busy computer may hear a key only when Caps Lock or the layout has changed again. */
const press = async (keys: string) => {
  for (const chord of keys.split(' ')) {
    const heard = (await typed.read()).keys + pressChord(chord);
    await waitUntil(async () => (await typed.read()).keys >= heard, 1, 2000);
  }
};

const expectTexts = async (field: string, matcher: string) => {
  let texts = {};
  const read = async () => {
    texts = { field: await browser.textarea.text(), matcher: (await typed.read()).text };
    return isDeepStrictEqual(texts, { field, matcher });
  };
  await waitUntil(read, 20, 1000);
  expect(texts).toEqual({ field, matcher });
};

describe('the matcher reads what the text field shows', () => {
  test.each([
    ['us', 'a shift+a 1 shift+1 ; shift+; space /', 'aA1!;: /'],
    ['us', 'caps a shift+a 1 shift+1 ; caps a', 'Aa1!;a'],
    ['de', 'y z [ shift+[ - shift+2 shift+, shift+/ ;', 'zyüÜß";_ö'],
    ['de', 'altgr+q altgr+e altgr+7 altgr+- altgr+]', '@€{\\~'],
    ['de', 'caps y [ - 1 shift+y altgr+q caps y', 'ZÜẞ1z@z'],
    ['fr', 'q w a 1 2 shift+2 7 9 0 ; , m', 'azq&é2èçàm;,'],
    ['fr', 'altgr+0 altgr+3 altgr+e caps 2 shift+2 a caps', '@#€É2Q'],
    ['ru', 'q w e shift+q / shift+/ ` shift+3', 'йцуЙ.,ё№'],
    ['ru', 'caps q / shift+q ` caps q', 'Й.йЁй'],
    ['cz', '2 3 4 y ; shift+2 shift+; [ /', 'ěščzů2"ú-'],
    ['cz', 'altgr+2 altgr+q caps 2 3 shift+2 y caps 2', '@\\ĚŠ2Zě'],
    ['gr', 'a s d q w shift+a shift+q', 'ασδ;ςΑ:'],
    ['gr', 'altgr+e caps a s q shift+a caps a', '€ΑΣ;αα'],
    ['tr', "' i caps ' i caps", 'iıİI'],
  ])('%s: %s', async (layout, keys, text) => {
    await display.tool('setxkbmap', layout);
    await press(keys);
    await expectTexts(text, text);
  });
});

describe('a letter with the accent of a dead key counts as its plain letter', () => {
  test.each([
    ['de', '= e shift+= a ` o ` space = space a', "éàô^'a", "eao^'a"],
    ['de', 'caps = e caps = e', 'Éé', 'Ee'],
    ['fr', '[ e shift+[ i [ space', 'êï^', 'ei^'],
    ['cz', '= a shift+= c \\ u shift+= space', 'áčüˇ', 'acuˇ'],
    ['de', '= t shift+= t', '´t`t', '´t`t'],
    ['gr', '; a shift+; i ; shift+e', 'άϊΈ', 'αιΕ'],
    ['us -option compose:menu', 'a ; menu s s b', 'a;ßb', 'a;\ua015b'],
    ['us -variant intl', "' t shift+' g", '´t¨g', '´t¨g'],
    ['us -variant intl', "' e shift+' u shift+` n shift+' space", 'éüñ"', 'eun"'],
  ])('%s: %s', async (layout, keys, field, matcher) => {
    await display.tool('setxkbmap', ...layout.split(' '));
    await press(keys);
    await expectTexts(field, matcher);
  });
});

describe('after a change of layout the next key is read with the new one', () => {
  test('another one is set up', async () => {
    for (const layout of ['us', 'de', 'ru', 'us']) {
      await display.tool('setxkbmap', layout);
      await press('y');
    }
    await expectTexts('yzнy', 'yzнy');
  });

  test('the user switches between two', async () => {
    await display.tool('setxkbmap', 'us,ru', '-option', 'grp:caps_toggle');
    await press('q caps q space caps q');
    await display.tool('setxkbmap', 'us', '-option', '');
    // Not compared with the field: a busy Chromium itself goes on in the old layout for a key or two.
    expect((await typed.read()).text).toBe('qй q');
  });
});

test.each([
  ['de', 'shift+, g r -', ';grß'],
  ['de', 'c a f = e', 'café'],
  ['de', '= t', '´t'],
  ['fr', 'c q f 2', 'café'],
  ['ru', 'q w e', 'йцу'],
  ['cz', 'shift+` a altgr+v', 'å@'],
  ['gr', 'q s ; a', ';σά'],
])('%s: the keys %s make the trigger %s fire', async (layout, keys, trigger) => {
  const matcher = await startMatcher(display);
  try {
    await matcher.load([[trigger, 'Grüße, Ada']]);
    await display.tool('setxkbmap', layout);
    await press(keys);
    await waitUntil(async () => (await browser.textarea.text()) === 'Grüße, Ada', 20, 2000);
    expect(await browser.textarea.text()).toBe('Grüße, Ada');
  } finally {
    await matcher.stop();
  }
});

test.each([
  ['ctrl:swapcaps', '; g', 'snippet'],
  ['ctrl:swap_lalt_lctl', '; g', 'snippet'],
  ['caps:backspace', 'a caps ; g', 'snippet'],
  ['caps:escape', '; caps g', ';g'],
])('%s: the keys %s give "%s"', async (option, keys, text) => {
  const matcher = await startMatcher(display);
  try {
    await matcher.load([[';g', 'snippet']]);
    await display.tool('setxkbmap', 'us', '-option', '', '-option', option);
    await press(keys);
    await waitUntil(async () => (await browser.textarea.text()) === 'snippet', 20, 1000);
    expect(await browser.textarea.text()).toBe(text);
  } finally {
    await display.tool('setxkbmap', 'us', '-option', '');
    await matcher.stop();
  }
});
