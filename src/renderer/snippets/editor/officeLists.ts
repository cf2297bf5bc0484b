/** Office programs copy a list as paragraphs that carry their bullet or number as text. */

interface Item {
  paragraph: HTMLElement;
  /** How deep the item lies, from 1. */
  level: number;
  ordered: boolean;
}

const itemOf = (paragraph: HTMLElement): Item | null => {
  const level = /mso-list:\s*l\d+\s+level(\d)/i.exec(paragraph.getAttribute('style') ?? '')?.[1];
  if (!level) return null;
  const marker = paragraph.querySelector('[style*="mso-list:Ignore" i], [style*="mso-list: Ignore" i]');
  const ordered = /^\s*\(?[\da-z]+[.)]/i.test(marker?.textContent ?? '');
  marker?.remove();
  return { paragraph, level: Number(level), ordered };
};

export const officeLists = (body: HTMLElement): void => {
  /** The lists that the current item is in, the innermost last. */
  let open: HTMLElement[] = [];
  let previous: Element | null = null;
  for (const paragraph of body.querySelectorAll<HTMLElement>('p, h1, h2, h3, h4, h5, h6')) {
    const item = itemOf(paragraph);
    if (!item) continue;
    if (paragraph.previousElementSibling !== previous || !previous) open = [];
    open.length = Math.min(open.length, item.level);
    while (open.length < item.level) {
      const list = body.ownerDocument.createElement(item.ordered ? 'ol' : 'ul');
      const outer = open.at(-1);
      if (outer) (outer.lastElementChild ?? outer).append(list);
      else paragraph.before(list);
      open.push(list);
    }
    const entry = body.ownerDocument.createElement('li');
    entry.append(...paragraph.childNodes);
    open.at(-1)!.append(entry);
    previous = open[0]!;
    paragraph.remove();
  }
};
