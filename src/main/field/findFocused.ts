import { logger } from '#main/log.ts';
import type { AccessibleTree, AtspiNodeRef } from '../ports/linux/accessibleTree.ts';

const log = logger('contextEngineLinux');

const SEARCH_MS = 1200;
const DEEPEST = 16;
const AT_ONCE = 16;
const MOST_NODES = 96;
const FOCUSED_TRIES = 4;

export const keyOf = ({ dest, path }: AtspiNodeRef): string => dest + path;

/** What is known of the applications on the bus, as long as they live. */
export interface KnownApplications {
  pids: Map<string, number>;
  woken: Set<string>;
  untrusted: Map<string, boolean>;
}

export const newKnownApplications = (): KnownApplications => ({
  pids: new Map(),
  woken: new Set(),
  untrusted: new Map(),
});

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

type Level = { node: AtspiNodeRef; depth: number }[];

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
    const focused = (await tree.focusedObjects(dest)) ?? [];
    return firstWithCaret(
      focused.slice(0, FOCUSED_TRIES).map((node) => ({ ...node, dest: node.dest || dest })),
    );
  };

  const expand = async (level: Level): Promise<Level> => {
    const parents = level.filter(({ depth }) => depth < DEEPEST).slice(0, MOST_NODES);
    const families = await askAll(parents, async ({ node, depth }) =>
      ((await tree.children(node)) ?? []).map((child) => ({ node: child, depth: depth + 1 })),
    );
    return families.flat();
  };

  /** Windows that are active first; the others only when nothing is found there. */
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
      const found = await firstWithCaret(
        nodes.filter((_, at) => states[at]?.focused).map(({ node }) => node),
      );
      if (found) return found;
      const active = nodes.filter((_, at) => states[at]?.active);
      const narrows = active.length > 0 && active.length < nodes.length;
      if (narrows) aside = [...aside, ...nodes.filter((node) => !active.includes(node))];
      level = await expand(narrows ? active : nodes);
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
