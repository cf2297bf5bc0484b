import { Node } from '@tiptap/core';
import { DOMSerializer } from '@tiptap/pm/model';

const sized = (side: 'width' | 'height') => ({
  default: null,
  parseHTML: (element: HTMLElement) =>
    element.getAttribute(side) || element.style[side].replace(/px$/, '') || null,
});

/** Takes the place of `src` wherever a browser would fetch the picture: its server would learn who reads the text. */
const ADDRESS = 'data-address';

const sourceOf = (image: HTMLElement): string =>
  (image.getAttribute('src') ?? image.getAttribute(ADDRESS) ?? '').trim();
const isHeld = (source: string) => /^data:image\//i.test(source);
const isElsewhere = (source: string) => /^https?:/i.test(source) && URL.canParse(source);

/** As other programs read it. */
export const withAddresses = (html: string): string => html.replaceAll(`<img ${ADDRESS}=`, '<img src=');

interface PictureOptions {
  /** Whether a picture may lie elsewhere, as logos in signatures do. */
  elsewhere: boolean;
}

/** The ones that the text itself holds are shown, of the others only what they are called. */
export const Picture = Node.create<PictureOptions>({
  name: 'picture',
  group: 'inline',
  inline: true,
  draggable: true,
  addOptions: () => ({ elsewhere: true }),
  addAttributes: () => ({
    src: { default: null, parseHTML: sourceOf },
    alt: { default: null },
    width: sized('width'),
    height: sized('height'),
  }),
  parseHTML() {
    const isWanted = (source: string) => isHeld(source) || (this.options.elsewhere && isElsewhere(source));
    return [{ tag: 'img', getAttrs: (image) => isWanted(sourceOf(image)) && null }];
  },
  renderHTML({ HTMLAttributes: { src, ...others } }) {
    return ['img', isHeld(src) ? { src, ...others } : { [ADDRESS]: src, ...others }];
  },
  addNodeView() {
    return ({ node }) => {
      const { src, alt } = node.attrs;
      if (isHeld(src)) return DOMSerializer.renderSpec(document, node.type.spec.toDOM!(node));
      const dom = document.createElement('span');
      dom.className = 'placeholder-token picture-elsewhere';
      dom.textContent = alt || new URL(src).hostname;
      dom.title = src;
      return { dom };
    };
  },
});
