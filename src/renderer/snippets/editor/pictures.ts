import { Node } from '@tiptap/core';

const sized = (side: 'width' | 'height') => ({
  default: null,
  parseHTML: (element: HTMLElement) =>
    element.getAttribute(side) || element.style[side].replace(/px$/, '') || null,
});

/** Only those that the text itself holds: one at an address would tell its server who reads the text. */
export const Picture = Node.create({
  name: 'picture',
  group: 'inline',
  inline: true,
  draggable: true,
  addAttributes: () => ({
    src: { default: null },
    alt: { default: null },
    width: sized('width'),
    height: sized('height'),
  }),
  parseHTML: () => [{ tag: 'img[src^="data:image/" i]' }],
  renderHTML: ({ HTMLAttributes }) => ['img', HTMLAttributes],
});
