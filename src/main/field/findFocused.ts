import { logger } from '#main/log.ts';
import type { AtspiNodeRef } from '../ports/linux/accessibleTree.ts';
import { type Layers, layersInFront, type WindowSearch } from './browserLayers.ts';
import { applicationOf, toolkitOf } from './knownApplications.ts';
import { type FoundField, firstWithCaret, searchFocused } from './searchFocused.ts';

const log = logger('contextEngineLinux');

const FOCUSED_TRIES = 4;
const BROWSER = /chrom|gecko/i;
/** How often a browser may take too long to say where the keyboard is. */
const MOST_LATE = 2;

interface Search extends WindowSearch {
  focusedPid(): number | null;
  windowPids(): ReadonlySet<number>;
}

export interface Found {
  field: FoundField | null;
  /** The application in front, when it is on the accessibility bus. */
  application: string | null;
  layers?: Layers;
  /** What they are by now. */
  askLayers?(): Promise<Layers>;
}

/** The text element that has the keyboard, in whatever application. */
export const findFocused = async (needs: Search): Promise<Found> => {
  const { tree, known, focusedPid, windowPids } = needs;
  const startedAt = Date.now();
  const applications = (await tree.applications()) ?? [];
  const names = [...new Set(applications.map(({ dest }) => dest))];
  const application = await applicationOf(tree, known, names, focusedPid());

  /**
   * Whoever answers this builds all its objects first, and stands still meanwhile: a sheet for good, a huge page for
   * seconds. So only browsers are asked, for fields that lie too deep to be found.
   */
  const askBrowser = async (within: AtspiNodeRef): Promise<FoundField | null> => {
    const { dest } = within;
    const late = known.late.get(dest) ?? 0;
    if (late >= MOST_LATE) return null;
    const focused = await tree.focusedObjects(within);
    if (!focused) known.late.set(dest, late + 1);
    const element = await firstWithCaret(
      tree,
      (focused ?? []).slice(0, FOCUSED_TRIES).map((node) => ({ ...node, dest: node.dest || dest })),
    );
    return element && { element };
  };

  /**
   * Some windows name no process, or one by a number that counts only in their sandbox. Their application is none of
   * those that have another window.
   */
  const searchOthers = () => {
    const pids = windowPids();
    const isElsewhere = ({ dest }: AtspiNodeRef) => pids.has(known.pids.get(dest) ?? 0);
    return searchFocused(
      tree,
      applications.filter((other) => !isElsewhere(other)),
    );
  };

  let browser: Pick<Found, 'layers' | 'askLayers'> = {};
  const search = async () => {
    // A field that another application calls focused is not the one in which somebody types.
    const own = applications.filter(({ dest }) => dest === application);
    if (!application || own.length === 0) return searchOthers();
    if (!known.woken.has(application)) {
      known.woken.add(application);
      await tree.wake(application);
    }
    const toolkit = await toolkitOf(tree, known, application);
    const inPages = BROWSER.test(toolkit);
    if (/chrom/i.test(toolkit)) {
      const askLayers = () => layersInFront(needs, own);
      browser = { layers: await askLayers(), askLayers };
    }
    const [window, _page, ...above] = browser.layers ?? [];
    const places = window ? [window] : own;
    const around = known.around.get(application);
    const found =
      (around && (await searchFocused(tree, [around]))) ||
      // The field of the page below goes on calling itself focused.
      (above.length > 0 && (await searchFocused(tree, above, { inPages }))) ||
      (await searchFocused(tree, places, { inPages }));
    if (!found) return inPages ? askBrowser(places[0]!) : null;
    if (found.around && !inPages) known.around.set(application, found.around);
    return found;
  };

  const field = await search();
  if (field) log.debug(`findFocused: HIT after ${Date.now() - startedAt}ms`);
  return { field, application, ...browser };
};
