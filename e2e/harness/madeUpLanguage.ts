/** A language that nobody speaks: each text a good third longer, with marks at both ends. */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { build, type Plugin } from 'vite';
import type { TranslationTable } from '#shared/translationTable.ts';

const FILLER = 'ëlôngér '.repeat(200);

/** The English words stay in it, so that tests find buttons by them. */
const lengthened = (text: string): string =>
  // Line by line, and without the spaces at the edges, which join a text to its neighbour.
  text.replace(
    /[^\s\n](?:.*\S)?/g,
    // Signs such as a colon are joined to other texts, and no longer in any language.
    (line) =>
      /\p{L}/u.test(line) ? `⟦${line} ${FILLER.slice(0, Math.ceil(line.length * 0.4)).trim()}⟧` : line,
  );

const translated = (table: TranslationTable): TranslationTable =>
  Object.fromEntries(
    Object.entries(table).map(([name, value]) => [
      name,
      typeof value === 'string' ? lengthened(value) : translated(value),
    ]),
  );

/** Takes the place of English wherever the pages load it. */
const madeUpLanguage: Plugin = {
  name: 'made-up-language',
  enforce: 'pre',
  async transform(code, id) {
    if (!id.endsWith('locales/en.json')) return null;
    return JSON.stringify(translated(JSON.parse(code)));
  },
};

/** Builds the dashboard in this language, and answers the folder, which the caller removes. */
export const buildForeignPages = async (): Promise<string> => {
  const outDir = mkdtempSync(join(tmpdir(), 'foreign-'));
  const root = join(import.meta.dirname, '..', '..');
  const { NODE_ENV } = process.env;
  // The test runner's own would bring the slow, talkative form of the pages' parts.
  process.env.NODE_ENV = 'production';
  try {
    await build({
      configFile: join(root, 'vite.config.ts'),
      plugins: [madeUpLanguage],
      logLevel: 'error',
      build: {
        outDir,
        rolldownOptions: { input: join(root, 'src', 'renderer', 'dashboard', 'index.html') },
      },
    });
  } finally {
    process.env.NODE_ENV = NODE_ENV;
  }
  return outDir;
};

export interface TextFaults {
  /** Words that no table holds, where `known` doesn't let them pass. */
  untranslated: string[];
  /** Texts that their element cuts off. */
  cut: string[];
}

/** Everything that the service sends is somebody's words, but for these. */
const WORDS_OF_THE_SERVICE = ['status', 'type', 'category', 'role'];

const textsIn = (value: unknown): string[] => {
  if (typeof value === 'string')
    return [...value.split(/<[^>]*>/), value.replace(/<[^>]*>/g, ' '), value].map((text) =>
      text.replace(/\s+/g, ' ').trim(),
    );
  if (typeof value !== 'object' || !value) return [];
  return Object.entries(value).flatMap(([name, part]) =>
    WORDS_OF_THE_SERVICE.includes(name) ? [] : textsIn(part),
  );
};

/** Collects what people have written, which no table translates. */
export const listenForWords = (page: Page): Set<string> => {
  const words = new Set<string>();
  page.on('response', async (response) => {
    if (!response.headers()['content-type']?.includes('json')) return;
    for (const text of textsIn(await response.json().catch(() => null))) if (text.length > 1) words.add(text);
  });
  return words;
};

export const findTextFaults = (page: Page, known: RegExp, words: ReadonlySet<string>): Promise<TextFaults> =>
  page.evaluate(
    ([source, words]) => {
      const known = new RegExp(source, 'gu');
      const untranslated = new Set<string>();
      const cut = new Set<string>();
      const restOf = (text: string) => {
        let rest = text.replace(/\s+/g, ' ');
        // A text may stand in another one.
        while (/⟦[^⟦⟧]*⟧/.test(rest)) rest = rest.replace(/⟦[^⟦⟧]*⟧/g, '');
        rest = rest.trim();
        if (words.includes(rest)) return '';
        // A short one could stand in any sentence.
        for (const word of words) if (word.length > 3) rest = rest.replaceAll(word, '').trim();
        return rest.replace(known, '').trim();
      };
      const isSeen = (element: Element) => element.checkVisibility({ visibilityProperty: true });
      const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
      while (walker.nextNode()) {
        const { parentElement: element, nodeValue } = walker.currentNode;
        if (!element || !nodeValue?.trim() || element.closest('script, style, pre, kbd, [aria-hidden=true]'))
          continue;
        if (!isSeen(element)) continue;
        const rest = restOf(nodeValue);
        // Bold words and links part a text in pieces.
        const whole = element.closest('p, li, dd, td, div')?.textContent ?? '';
        if (/\p{L}{2}/u.test(rest) && /\p{L}{2}/u.test(restOf(whole))) untranslated.add(rest);
        // Cells show the whole text in a tooltip, fields once they are filled in.
        if (!nodeValue.includes('⟦') || element.closest('[title], [role=gridcell], label')) continue;
        const style = getComputedStyle(element);
        const { width } = element.getBoundingClientRect();
        // What only screen readers get has no room at all.
        if (width > 2 && style.overflowX !== 'visible' && element.scrollWidth > element.clientWidth + 1) {
          cut.add(nodeValue.trim());
        }
      }
      for (const element of document.querySelectorAll('[aria-label], [title], [placeholder]')) {
        if (!isSeen(element)) continue;
        for (const name of ['aria-label', 'title', 'placeholder']) {
          const rest = restOf(element.getAttribute(name) ?? '');
          if (/\p{L}{2}/u.test(rest)) untranslated.add(`${name}: ${rest}`);
        }
      }
      return { untranslated: [...untranslated], cut: [...cut] };
    },
    [known.source, [...words].sort((a, b) => b.length - a.length)] as const,
  );
