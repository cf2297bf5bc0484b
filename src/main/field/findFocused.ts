import { logger } from '#main/log.ts';
import type { AccessibleTree, AtspiNodeRef } from '../ports/linux/accessibleTree.ts';
import { applicationOf, type KnownApplications, toolkitOf } from './knownApplications.ts';
import { firstWithCaret, searchFocused } from './searchFocused.ts';

const log = logger('contextEngineLinux');

const FOCUSED_TRIES = 4;
const BROWSER = /chrom|gecko/i;
/** How often a browser may take too long to say where the keyboard is. */
const MOST_LATE = 2;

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

/** The text element that has the keyboard, in whatever application. */
export const findFocused = async ({ tree, known, focusedPid }: Search): Promise<Found> => {
  const startedAt = Date.now();
  const applications = (await tree.applications()) ?? [];
  const names = [...new Set(applications.map(({ dest }) => dest))];
  const pid = focusedPid();
  const application = pid === null ? null : await applicationOf(tree, known, names, pid);

  /**
   * Whoever answers this builds all its objects first, and stands still meanwhile: a sheet for good, a huge page for
   * seconds. So only browsers are asked, for fields that lie too deep to be found.
   */
  const askBrowser = async (dest: string): Promise<AtspiNodeRef | null> => {
    const late = known.late.get(dest) ?? 0;
    if (late >= MOST_LATE) return null;
    const focused = await tree.focusedObjects(dest);
    if (!focused) known.late.set(dest, late + 1);
    return firstWithCaret(
      tree,
      (focused ?? []).slice(0, FOCUSED_TRIES).map((node) => ({ ...node, dest: node.dest || dest })),
    );
  };

  const search = async () => {
    // A field that another application calls focused is not the one in which somebody types.
    const own = applications.filter(({ dest }) => dest === application);
    if (!application || own.length === 0) return (await searchFocused(tree, applications))?.element ?? null;
    if (!known.woken.has(application)) {
      known.woken.add(application);
      await tree.wake(application);
    }
    const inPages = BROWSER.test(await toolkitOf(tree, known, application));
    const around = known.around.get(application);
    const found =
      (around && (await searchFocused(tree, [around]))) || (await searchFocused(tree, own, { inPages }));
    if (!found) return inPages ? askBrowser(application) : null;
    if (found.around && !inPages) known.around.set(application, found.around);
    return found.element;
  };

  const element = await search();
  if (element) log.debug(`findFocused: HIT after ${Date.now() - startedAt}ms`);
  return { element, application };
};
