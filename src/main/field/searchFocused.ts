import type { AccessibleState, AccessibleTree, AtspiNodeRef } from '../ports/linux/accessibleTree.ts';

const SEARCH_MS = 1200;
const DEEPEST = 16;
const AT_ONCE = 16;
const MOST_NODES = 512;
/** Sheets and lists have an object for each cell that somebody asks for: two billion, in a sheet. */
const MOST_CHILDREN = 1000;
/** An office program has a thousand entries in them, and no field. */
const MENUS = new Set(['menu bar', 'menu', 'popup menu']);
/** Pages nest deeper than windows. */
const MOST_CARETS = 100;

/** The role of a web page. */
export const PAGE = 'document web';

export const keyOf = ({ dest, path }: AtspiNodeRef): string => dest + path;

interface Place {
  node: AtspiNodeRef;
  depth: number;
  parent?: Place;
  /** The web page that it is part of. */
  page?: AtspiNodeRef;
}

/** Right below its application. */
const windowOf = ({ node, depth, parent }: Place): AtspiNodeRef =>
  parent && depth > 1 ? windowOf(parent) : node;

export const firstWithCaret = async (
  tree: AccessibleTree,
  nodes: readonly AtspiNodeRef[],
): Promise<AtspiNodeRef | null> => {
  for (const node of nodes) if ((await tree.caretOffset(node)) !== null) return node;
  return null;
};

/** In a page the caret leads from the whole document to the field, past all that stands beside the way. */
const followCaret = async (tree: AccessibleTree, document: AtspiNodeRef): Promise<AtspiNodeRef | null> => {
  let node: AtspiNodeRef | null = document;
  for (let depth = 0; node && depth < MOST_CARETS; depth += 1) {
    const [state, child]: [AccessibleState | null, AtspiNodeRef | null] = await Promise.all([
      tree.state(node),
      tree.childAtCaret(node),
    ]);
    if (state?.focused) return node;
    node = child;
  }
  return null;
};

export interface FoundField {
  element: AtspiNodeRef;
  window?: AtspiNodeRef;
  /** Of a browser: it leaves the window with its tab, and goes on calling its fields focused. */
  page?: AtspiNodeRef;
  /** What holds this field, and most likely the next one. */
  around?: AtspiNodeRef;
}

/** The text element that has the keyboard, from these objects down, level by level. */
export const searchFocused = async (
  tree: AccessibleTree,
  roots: readonly AtspiNodeRef[],
  { inPages = false } = {},
): Promise<FoundField | null> => {
  const startedAt = Date.now();
  const isLate = () => Date.now() - startedAt > SEARCH_MS;

  /** Asks some at once; answers that come too late are left out. */
  const askAll = async <T, A>(items: readonly T[], question: (item: T) => Promise<A>): Promise<A[]> => {
    const answers: A[] = [];
    for (let at = 0; at < items.length && !isLate(); at += AT_ONCE) {
      answers.push(...(await Promise.all(items.slice(at, at + AT_ONCE).map(question))));
    }
    return answers;
  };

  const expand = async (level: readonly Place[]): Promise<Place[]> => {
    const parents = level.filter(({ depth }) => depth < DEEPEST).slice(0, MOST_NODES);
    const families = await askAll(parents, async (parent) => {
      const count = await tree.childCount(parent.node);
      if (!count || count > MOST_CHILDREN || MENUS.has((await tree.role(parent.node)) ?? '')) return [];
      const children = (await tree.children(parent.node)) ?? [];
      return children.map((node) => ({ node, parent, depth: parent.depth + 1, page: parent.page }));
    });
    return families.flat();
  };

  const inDocuments = async (places: readonly Place[]): Promise<FoundField | null> => {
    const roles = await askAll(places, ({ node }) => tree.role(node));
    for (const place of places.filter((_, at) => roles[at] === PAGE)) {
      place.page ??= place.node;
      const element = await followCaret(tree, place.node);
      if (element) return { element, window: windowOf(place), page: place.page };
    }
    return null;
  };

  const seen = new Set<string>();
  let level: Place[] = roots.map((node) => ({ node, depth: 0 }));
  /** For when nothing is found where the keyboard seems to be. */
  let aside: Place[] = [];
  while (!isLate()) {
    const places = level.filter(({ node }) => !seen.has(keyOf(node))).slice(0, MOST_NODES);
    if (places.length === 0) {
      if (aside.length === 0) return null;
      level = await expand(aside);
      aside = [];
      continue;
    }
    for (const { node } of places) seen.add(keyOf(node));
    const states = await askAll(places, ({ node }) => tree.state(node));
    const those = (are: keyof AccessibleState) => places.filter((_, at) => states[at]?.[are]);
    const focused = those('focused');
    const element = await firstWithCaret(
      tree,
      focused.map(({ node }) => node),
    );
    const place = focused.find(({ node }) => node === element);
    if (element && place) {
      const page = inPages ? (place.page ?? element) : undefined;
      return { element, window: windowOf(place), page, around: place.parent?.parent?.node };
    }
    const showing = those('showing');
    // Most of a long page is out of sight. Some applications never say what shows.
    const shown = showing.length > 0 ? showing : places;
    const inPage = inPages ? await inDocuments(shown) : null;
    if (inPage) return inPage;
    // What has the keyboard need not hold the field: a sheet keeps it while the cell beside it is edited.
    const nearest = focused.length > 0 ? focused : those('active');
    const narrows = nearest.length > 0 && nearest.length < places.length;
    if (narrows) aside = [...aside, ...shown.filter((place) => !nearest.includes(place))];
    level = await expand(narrows ? nearest : shown);
  }
  return null;
};
