import { logger } from '#main/log.ts';
import type { AccessibleState, AccessibleTree, AtspiNodeRef } from '../ports/linux/accessibleTree.ts';

const log = logger('contextEngineLinux');

const SEARCH_MS = 1200;
const DEEPEST = 16;
const AT_ONCE = 16;
const MOST_NODES = 512;
/** Sheets and lists have an object for each cell that somebody asks for: two milliards, in a sheet. */
const MOST_CHILDREN = 1000;
const FOCUSED_TRIES = 4;
/**
 * Their fields lie too deep to be searched for, and they know the one with the keyboard. Others build all their objects
 * to find it, and stand still meanwhile; a sheet never wakes up.
 */
const BROWSER = /chrom|gecko/i;
/** Huge pages stop a browser, too. The first answer may be late because it is only now building its tree. */
const MOST_LATE = 2;

export const keyOf = ({ dest, path }: AtspiNodeRef): string => dest + path;

/** What is known of the applications on the bus, as long as they live. */
export interface KnownApplications {
  pids: Map<string, number>;
  woken: Set<string>;
  toolkits: Map<string, string>;
  /** How often one didn't say in time which of its objects has the keyboard. */
  late: Map<string, number>;
}

export const newKnownApplications = (): KnownApplications => ({
  pids: new Map(),
  woken: new Set(),
  toolkits: new Map(),
  late: new Map(),
});

export const toolkitOf = async (
  tree: AccessibleTree,
  { toolkits }: KnownApplications,
  dest: string,
): Promise<string> => {
  const toolkit = toolkits.get(dest) ?? (await tree.toolkitOf(dest));
  if (toolkit) toolkits.set(dest, toolkit);
  return toolkit ?? '';
};

interface Search {
  tree: AccessibleTree;
  known: KnownApplications;
  focusedPid(): number | null;
}

interface Found {
  element: AtspiNodeRef | null;
  /** The application in front, when it is on the accessibility bus. */
  application: string | null;
}

interface Place {
  node: AtspiNodeRef;
  parent?: AtspiNodeRef;
  depth: number;
}
type Level = Place[];
const isBeside =
  ({ parent }: Place) =>
  (other: Place): boolean =>
    parent !== undefined && parent === other.parent;

/** The text element that has the keyboard, in whatever application. */
export const findFocused = async ({ tree, known, focusedPid }: Search): Promise<Found> => {
  const startedAt = Date.now();
  const isLate = () => Date.now() - startedAt > SEARCH_MS;

  /** Asks some items at once; answers that come too late are left out. */
  const askAll = async <T, A>(items: readonly T[], question: (item: T) => Promise<A>): Promise<A[]> => {
    const answers: A[] = [];
    for (let at = 0; at < items.length && !isLate(); at += AT_ONCE) {
      answers.push(...(await Promise.all(items.slice(at, at + AT_ONCE).map(question))));
    }
    return answers;
  };
  const firstWithCaret = async (nodes: readonly AtspiNodeRef[]) => {
    for (const node of nodes) if ((await tree.caretOffset(node)) !== null) return node;
    return null;
  };

  const applicationInFront = async (names: readonly string[]): Promise<string | null> => {
    const pid = focusedPid();
    if (pid === null) return null;
    const isIt = (name: string) => known.pids.get(name) === pid;
    const remembered = names.find(isIt);
    if (remembered) return remembered;
    await askAll(
      names.filter((name) => !known.pids.has(name)),
      async (name) => {
        const owner = await tree.processOf(name);
        if (owner) known.pids.set(name, owner);
      },
    );
    return names.find(isIt) ?? null;
  };

  const askApplication = async (dest: string) => {
    if (!known.woken.has(dest)) {
      known.woken.add(dest);
      await tree.wake(dest);
    }
    const late = known.late.get(dest) ?? 0;
    if (late >= MOST_LATE || !BROWSER.test(await toolkitOf(tree, known, dest))) return null;
    const focused = await tree.focusedObjects(dest);
    if (!focused) known.late.set(dest, late + 1);
    return firstWithCaret(
      (focused ?? []).slice(0, FOCUSED_TRIES).map((node) => ({ ...node, dest: node.dest || dest })),
    );
  };

  const expand = async (level: Level): Promise<Level> => {
    const parents = level.filter(({ depth }) => depth < DEEPEST).slice(0, MOST_NODES);
    const families = await askAll(parents, async ({ node: parent, depth }) => {
      const count = await tree.childCount(parent);
      if (!count || count > MOST_CHILDREN) return [];
      return ((await tree.children(parent)) ?? []).map((node) => ({ node, parent, depth: depth + 1 }));
    });
    return families.flat();
  };

  /** Into what has the keyboard, else into active windows; the others only when nothing is found there. */
  const search = async (first: Level): Promise<AtspiNodeRef | null> => {
    const seen = new Set<string>();
    let level = first;
    let aside: Level = [];
    while (!isLate()) {
      const nodes = level.filter(({ node }) => !seen.has(keyOf(node))).slice(0, MOST_NODES);
      if (nodes.length === 0) {
        if (aside.length === 0) return null;
        level = await expand(aside);
        aside = [];
        continue;
      }
      for (const { node } of nodes) seen.add(keyOf(node));
      const states = await askAll(nodes, ({ node }) => tree.state(node));
      const those = (are: keyof AccessibleState) => nodes.filter((_, at) => states[at]?.[are]);
      const focused = those('focused');
      const found = await firstWithCaret(focused.map(({ node }) => node));
      if (found) return found;
      const showing = those('showing');
      // Closed menus hold hundreds. Some applications never say what shows.
      const shown = showing.length > 0 ? showing : nodes;
      const active = those('active');
      if (focused.length > 0) {
        // A sheet has the keyboard still while one of its cells is edited, which then stands beside it.
        aside = shown.filter((place) => !focused.includes(place) && focused.some(isBeside(place)));
        level = await expand(focused);
      } else if (active.length > 0 && active.length < nodes.length) {
        aside = [...aside, ...shown.filter((place) => !active.includes(place))];
        level = await expand(active);
      } else level = await expand(shown);
    }
    return null;
  };

  const applications = (await tree.applications()) ?? [];
  const application = await applicationInFront([...new Set(applications.map(({ dest }) => dest))]);
  const direct = application && (await askApplication(application));
  if (direct) {
    log.debug(`findFocused: HIT (fastpath) in ${Date.now() - startedAt}ms`);
    return { element: direct, application };
  }
  const level = applications.map((node) => ({ node, depth: 0 }));
  const own = level.filter(({ node }) => node.dest === application);
  // A field that another application calls focused is not the one in which somebody types.
  const element = await search(own.length > 0 ? own : level);
  if (element) log.debug(`findFocused: HIT (bfs) after ${Date.now() - startedAt}ms`);
  return { element, application };
};
