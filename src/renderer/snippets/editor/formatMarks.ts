/** Marks as word processors and web pages write them. */
import { Bold } from '@tiptap/extension-bold';
import { Italic } from '@tiptap/extension-italic';
import { TextStyle } from '@tiptap/extension-text-style';
import type { TagParseRule } from '@tiptap/pm/model';

const BOLD_FROM = 600;

const isBoldWeight = (weight: string): boolean =>
  weight === 'bold' || weight === 'bolder' || Number(weight) >= BOLD_FROM;

/**
 * Online word processors wrap whatever is copied in a "b" that is not bold. "mso-bidi-font-weight:normal" is
 * something else: real bold text has it.
 */
const isRealBold = (element: HTMLElement): boolean =>
  !/(?:^|[;\s])font-weight:\s?normal/i.test(element.getAttribute('style') ?? '') &&
  !element.id.includes('docs-internal-guid');

export const SnippetBold = Bold.extend({
  parseHTML: () => [
    { tag: 'strong' },
    { tag: 'b', getAttrs: (element) => isRealBold(element) && null },
    { style: 'font-weight', getAttrs: (weight) => isBoldWeight(String(weight)) && null },
  ],
});

export const SnippetItalic = Italic.extend({
  parseHTML: () => [
    { tag: 'em' },
    { tag: 'i' },
    { style: 'font-style', getAttrs: (style) => /italic|oblique/i.test(String(style)) && null },
  ],
});

/** A span that styles nothing which a snippet keeps is left out. */
export const SnippetTextStyle = TextStyle.extend({
  parseHTML() {
    const [rule] = (this.parent?.() ?? []) as TagParseRule[];
    const getAttrs = (element: HTMLElement) => {
      const { color, backgroundColor, fontFamily, fontSize } = element.style;
      const isStyled = color || backgroundColor || fontFamily || fontSize;
      return isStyled ? (rule?.getAttrs?.(element) ?? null) : false;
    };
    return [{ tag: 'span', consuming: false, getAttrs }];
  },
});
