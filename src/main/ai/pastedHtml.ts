/** Makes an answer's HTML paste as it looks: without wrappers that would make everything bold or plain. */
import { joiningLine } from '#main/output/clipboardHtml.ts';
import { replaceTags } from '#shared/snippet/replaceMarkup.ts';

const WRAPPER = /font-weight\s*:\s*normal|docs-internal-guid/i;
const B_TAG = /<(\/?)b(?=[\s>/])[^>]*>/gi;

/** Takes the wrappers away with the closing tags that belong to them; real bold stays. */
const withoutWrappers = (html: string): string => {
  const removed: boolean[] = [];
  return html.replace(B_TAG, (tag, closing) => {
    const isWrapper = closing ? removed.pop() === true : WRAPPER.test(tag);
    if (!closing) removed.push(isWrapper);
    return isWrapper ? '' : tag;
  });
};

/** LibreOffice takes a tab at the start of a line only when it is written as a number. */
const withTabs = (html: string): string =>
  html.replace(/(<style\b[\s\S]*?<\/style>|<[^>]*>)|\t/gi, (_, markup?: string) => markup ?? '&#9;');

/** Some editors in pages leave a note of their own text there. On its strength they would paste that again. */
const OWN_TEXT = /\sdata-(?:slate-fragment|editor|offset-key)=(?:"[^"]*"|'[^']*')/gi;
const withoutOwnText = (html: string): string =>
  replaceTags(html, /<[a-z][^>]*>/gi, (tag) => tag.replace(OWN_TEXT, ''));

export const cleanPastedHtml = (html: string): string =>
  withTabs(
    withoutWrappers(
      withoutOwnText(html).replace(/<meta\s+charset\s*=\s*(["'])[^"']*\1\s*\/?>/gi, ''),
    ).replace(/<br\b[^>]*Apple-interchange-newline[^>]*>/gi, ''),
  );

const START = '<!--StartFragment-->';
const END = '<!--EndFragment-->';
const has = (html: string, mark: string) => html.toLowerCase().includes(mark.toLowerCase());

/** The marks tell Windows applications which part of the HTML is meant. Elsewhere they would land in the text. */
export const withFragmentMarks = (html: string): string => {
  if (!html) return '';
  if (!/^<html>/i.test(html)) return `<html><body>${START}${html}${END}</body></html>`;
  if (has(html, START) && has(html, END)) return html;
  const started = html.replace(/<body\b[^>]*>/i, (body) => body + START);
  return has(started, END) ? started : started.replace(/<\/body>/i, (body) => END + body);
};

/** What an application has copied, to be pasted there again: a part of a line stays one. */
export const copiedAgain = (html: string): string =>
  joiningLine(withoutOwnText(/<body\b[^>]*>([\s\S]*)<\/body>/i.exec(html)?.[1] ?? html));
