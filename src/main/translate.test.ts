import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createMainTexts, tm } from './translate.ts';

let root: string;
const write = (path: string, content: string) => writeFileSync(join(root, path), content);

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'texts-'));
  mkdirSync(join(root, 'first'));
  mkdirSync(join(root, 'second'));
  write('second/en.json', '{"menu":{"quit":"Quit","about":"About {{version}}"}}');
  write('first/fr.json', '{"menu":');
  write('second/fr.json', '{"menu":{"quit":"Quitter"}}');
});

afterEach(() => rmSync(root, { recursive: true }));

const create = () => createMainTexts([join(root, 'first'), join(root, 'second')]);

it('reads the first table that is whole and falls back to English, then to the key', () => {
  const texts = create();
  expect(texts.tm(' FR ', 'menu.quit')).toBe('Quitter');
  expect(texts.tm('pt-BR', 'menu.quit')).toBe('Quit');
  expect(texts.tm('fr', 'menu.about', { version: '$&1' })).toBe('About $&1');
  expect(texts.tm('fr', 'menu.{{none}}', { none: 1 })).toBe('menu.{{none}}');
  expect(texts.tm('fr', 'menu')).toBe('menu');
});

it('looks for a missing table only once', () => {
  const texts = create();
  expect(texts.tm('ro', 'menu.quit')).toBe('Quit');
  write('first/ro.json', '{"menu":{"quit":"Ieșire"}}');
  expect(texts.tm('ro', 'menu.quit')).toBe('Quit');
  expect(create().tm('ro', 'menu.quit')).toBe('Ieșire');
});

it('speaks the language of the account and of the last change', () => {
  const { mainText: text, setMenuLocaleHint, resolveMenuLocale } = create();
  const mainText = text as (key: string) => string;
  expect(mainText('menu.quit')).toBe('Quit');
  expect(resolveMenuLocale({ language: 'fr' })).toBe('fr');
  expect(mainText('menu.quit')).toBe('Quitter');
  expect(resolveMenuLocale({})).toBe('fr');
  setMenuLocaleHint('xx');
  expect(mainText('menu.quit')).toBe('Quit');
});

it('finds the program’s own tables', () => {
  expect(tm('en', 'mainProcess.menuQuit')).toBe('Quit');
});
