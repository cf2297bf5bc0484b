/** Puts the options that the user has picked into the text of a snippet. */
import {
  extractDynamicVariableNames,
  substituteDynamicVariables,
  variableNameKey,
} from '../dynamicVariables.ts';
import { FILL_IN_FIELD } from '../fillInFields.ts';
import { fragmentHtml, hasContent, isElement, isText, parseFragment } from './htmlFragment.ts';
import type { ChoiceDefinitions } from './variableChoices.ts';

/** The index of the picked option by the key of its list; null while nothing is picked. */
export type ChoiceSelections = Readonly<Record<string, number | null>>;

const names = (list: string) => new Set(list.split(' '));
const SPLITTABLE = names('P H1 H2 H3 H4 H5 H6 PRE');
const BLOCKS = names('P H1 H2 H3 H4 H5 H6 LI DIV BLOCKQUOTE PRE TD TH DT DD UL OL TABLE HR FIGURE');
const LINES = names('P H1 H2 H3 H4 H5 H6 LI DIV BLOCKQUOTE PRE');
const LISTS = names('LI UL OL');

/** A snippet that was made to repeat a field without end still pastes. */
const MAX_REPLACEMENTS = 500;

const BLOCK_SELECTOR = [...BLOCKS].join();

const isOneOf = (node: Node | null, tags: Set<string>): node is Element =>
  isElement(node) && tags.has(node.tagName);

/** Whether a text is HTML. The paste goes by the same sign. */
export const isHtmlTemplate = (text: string): boolean => /^\s*</.test(text);

export const isEmptyOptionHtml = (html: string): boolean =>
  ![...parseFragment(html).childNodes].some(hasContent);

export const optionToPlainText = (html: string): string => {
  const fragment = parseFragment(html);
  for (const br of fragment.querySelectorAll('br')) br.replaceWith('\n');
  for (const element of fragment.querySelectorAll('*')) {
    if (element.tagName === 'LI') element.prepend('- ');
    const endsAnyway = isOneOf(element.lastChild, LINES) || isOneOf(element.lastChild, LISTS);
    if (LINES.has(element.tagName) && !endsAnyway) element.append('\n');
  }
  return (fragment.textContent ?? '')
    .replaceAll('\u00a0', ' ')
    .replace(/\n{3,}/g, '\n\n')
    .replace(/^\n+|\n+$/g, '');
};

/** The HTML of the picked options by the key of their lists. */
const pickedOptions = (selections: ChoiceSelections, definitions: ChoiceDefinitions) => {
  const picked = new Map<string, string>();
  for (const [key, { options }] of definitions) {
    const option = options[selectionOf(selections, key) ?? -1];
    if (option) picked.set(key, option.html);
  }
  return picked;
};

const selectionOf = (selections: ChoiceSelections, key: string): number | null =>
  Object.hasOwn(selections, key) ? (selections[key] ?? null) : null;

interface Marker {
  node: Text;
  key: string;
}

/** The first field that has a picked option, in a text node of its own. */
const nextMarker = (fragment: DocumentFragment, picked: ReadonlyMap<string, unknown>): Marker | null => {
  const walker = document.createTreeWalker(fragment, 4 /* text */);
  while (walker.nextNode()) {
    const node = walker.currentNode;
    if (!isText(node)) continue;
    for (const { 0: marker, 1: name, index } of node.data.matchAll(FILL_IN_FIELD)) {
      const key = variableNameKey(name);
      if (!picked.has(key)) continue;
      const own = index > 0 ? node.splitText(index) : node;
      if (own.data.length > marker.length) own.splitText(marker.length);
      return { node: own, key };
    }
  }
  return null;
};

const enclosingBlock = (node: Node): Element | null => {
  let parent = node.parentElement;
  while (parent && !BLOCKS.has(parent.tagName)) parent = parent.parentElement;
  return parent;
};

/** Takes the field away, and the paragraph or the list that it leaves empty. */
const removeMarker = (node: Text) => {
  let block = enclosingBlock(node);
  node.remove();
  while (block?.parentNode && !hasContent(block)) {
    const parent: Node = block.parentNode;
    block.remove();
    block = isOneOf(parent, LISTS) ? parent : null;
  }
};

/** What stands on each side of the field, in a copy of the block each. */
const splitBlock = (block: Element, node: Text): [Element, Element] => {
  const range = document.createRange();
  const before = range.cloneRange();
  before.setStart(block, 0);
  before.setEndBefore(node);
  const after = range.cloneRange();
  after.setStartAfter(node);
  after.setEnd(block, block.childNodes.length);
  return [before, after].map((part) => {
    const copy = block.cloneNode(false) as Element;
    copy.append(part.cloneContents());
    return copy;
  }) as [Element, Element];
};

const replaceMarker = (node: Text, option: readonly Node[]) => {
  const copies = (nodes: readonly Node[]) => nodes.map((each) => each.cloneNode(true));
  const [only] = option;
  const flowsInline = !option.some(
    (each) => isElement(each) && (each.matches(BLOCK_SELECTOR) || each.querySelector(BLOCK_SELECTOR)),
  );
  if (option.length === 1 && only && isElement(only) && only.tagName === 'P') {
    node.replaceWith(...copies([...only.childNodes]));
  } else if (flowsInline) {
    node.replaceWith(...copies(option));
  } else {
    const block = enclosingBlock(node);
    if (!isOneOf(block, SPLITTABLE)) node.replaceWith(...copies(option));
    else {
      const [before, after] = splitBlock(block, node);
      block.replaceWith(
        ...(hasContent(before) ? [before] : []),
        ...copies(option),
        ...(hasContent(after) ? [after] : []),
      );
    }
  }
};

/** An option's nodes; none when there is nothing to see in it. */
const optionNodes = (html: string): Node[] => {
  const nodes = [...parseFragment(html).childNodes];
  if (!nodes.some(hasContent)) return [];
  // Between blocks, white space is only how the HTML was written.
  const hasBlocks = nodes.some((node) => isOneOf(node, BLOCKS));
  return hasBlocks ? nodes.filter((node) => !isText(node) || /\S/.test(node.data)) : nodes;
};

const putIntoText = (text: string, picked: ReadonlyMap<string, string>): string =>
  text.replace(FILL_IN_FIELD, (marker, name: string) => {
    const html = picked.get(variableNameKey(name));
    return html === undefined ? marker : optionToPlainText(html);
  });

const putIntoHtml = (template: string, picked: ReadonlyMap<string, string>): string => {
  const fragment = parseFragment(template);
  for (const link of fragment.querySelectorAll('a[href]'))
    link.setAttribute('href', putIntoText(link.getAttribute('href') ?? '', picked));
  const options = new Map([...picked].map(([key, html]) => [key, optionNodes(html)]));
  for (let count = 0; count < MAX_REPLACEMENTS; count += 1) {
    const marker = nextMarker(fragment, options);
    if (!marker) break;
    const option = options.get(marker.key) ?? [];
    if (option.length) replaceMarker(marker.node, option);
    else removeMarker(marker.node);
  }
  return fragmentHtml(fragment);
};

/** Lists without a pick keep their field in the text. */
export const applyChoiceSelections = (
  template: string,
  selections: ChoiceSelections,
  definitions: ChoiceDefinitions,
  type: string,
): string => {
  const picked = pickedOptions(selections, definitions);
  const isUsed = extractDynamicVariableNames(template).some((name) => picked.has(variableNameKey(name)));
  if (!isUsed) return template;
  if (type === 'text' && isHtmlTemplate(template)) return putIntoHtml(template, picked);
  return putIntoText(template, picked);
};

/** Whether some list has no pick yet. */
export const hasUnresolvedChoice = (
  fieldKeys: readonly string[],
  definitions: ChoiceDefinitions,
  selections: ChoiceSelections,
): boolean =>
  fieldKeys.some((key) => {
    const options = definitions.get(key)?.options;
    return options !== undefined && !options[selectionOf(selections, key) ?? -1];
  });

/** The snippet's text with what the user has typed and picked; what is still open keeps its field. */
export const resolveTemplate = (
  template: string | null | undefined,
  values: Readonly<Record<string, string>>,
  selections: ChoiceSelections,
  definitions: ChoiceDefinitions,
  type: string,
): string => {
  const text = template ?? '';
  return substituteDynamicVariables(applyChoiceSelections(text, selections, definitions, type), values, {
    html: type === 'text' && isHtmlTemplate(text),
  });
};
