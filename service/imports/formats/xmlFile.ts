import { DomHandler, DomUtils, Parser } from 'htmlparser2';
import type { FoundRow } from './foundRow.ts';
import { MAX_LEVELS, tooDeep } from './levels.ts';
import { rowsIn } from './tree.ts';

class ShallowHandler extends DomHandler {
  override onopentag(name: string, attributes: Record<string, string>) {
    if (this.tagStack.length > MAX_LEVELS) throw tooDeep();
    super.onopentag(name, attributes);
  }
}

type Node = DomHandler['root']['children'][number];

const elements = (nodes: readonly Node[]) => nodes.filter(DomUtils.isTag);

/** Property lists pair each key with the element after it; other XML names its elements. */
const readElement = (element: ReturnType<typeof elements>[number]): unknown => {
  const children = elements(element.children);
  if (element.name === 'array') return children.map(readElement);
  if (!children.length) return DomUtils.textContent(element);
  if (element.name === 'dict')
    return Object.fromEntries(
      children.flatMap((child, index) =>
        child.name === 'key' && children[index + 1]
          ? [[DomUtils.textContent(child), readElement(children[index + 1]!)]]
          : [],
      ),
    );
  const names = new Set(children.map(({ name }) => name));
  return names.size === children.length
    ? Object.fromEntries(children.map((child) => [child.name, readElement(child)]))
    : children.map(readElement);
};

export const readXml = (text: string): FoundRow[] => {
  const options = { xmlMode: true, decodeEntities: true };
  const handler = new ShallowHandler(null, options);
  new Parser(handler, options).end(text);
  return rowsIn(elements(handler.root.children).map(readElement));
};
