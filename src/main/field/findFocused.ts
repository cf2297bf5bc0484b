import { logger } from '#main/log.ts';
import type { AccessibleTree, AtspiNodeRef } from '../ports/linux/accessibleTree.ts';
import { applicationOf, type KnownApplications, toolkitOf } from './knownApplications.ts';
import { type FoundField, firstWithCaret, keyOf, searchFocused } from './searchFocused.ts';

const log = logger('contextEngineLinux');

const FOCUSED_TRIES = 4;
const BROWSER = /chrom|gecko/i;
/** How often a browser may take too long to say where the keyboard is. */
const MOST_LATE = 2;

interface Search {
  tree: AccessibleTree;
  known: KnownApplications;
  focusedPid(): number | null;
  /** The window in front, and its title, as long as it is there. */
  front: number | null;
  title(): string | null;
  /** Which of a browser's windows on the screen is which on the bus, once that is known. */
  browserWindows: Map<number, string>;
  windowPids(): ReadonlySet<number>;
  windowTitles(): readonly string[];
}

export interface Found {
  field: FoundField | null;
  /** The application in front, when it is on the accessibility bus. */
  application: string | null;
  layers?: Layers;
  /** What they are by now. */
  askLayers?(): Promise<Layers>;
}

/**
 * Of Chromium: its window in front, the page, and what stands above that, such as a dialog or an extension's popup. Null
 * where nobody can tell which window is in front.
 */
export type Layers = readonly AtspiNodeRef[] | null | undefined;

/** The text element that has the keyboard, in whatever application. */
export const findFocused = async ({
  tree,
  known,
  focusedPid,
  front,
  title,
  browserWindows,
  windowPids,
  windowTitles,
}: Search): Promise<Found> => {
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

  /** Only a dialog that has the keyboard calls itself active. */
  const hasDialog = async (window: AtspiNodeRef): Promise<boolean> => {
    const states = await Promise.all(((await tree.children(window)) ?? []).map(tree.state));
    return states.some((state) => state?.active);
  };

  /**
   * Chromium calls a field in each of its windows focused, and none of them active. Null where nobody can tell them
   * apart, nothing where none has a name.
   */
  const windowInFront = async (own: readonly AtspiNodeRef[]): Promise<AtspiNodeRef | null | undefined> => {
    const windows = (await Promise.all(own.map(tree.children))).flatMap((some) => some ?? []);
    const last = windows.find((window) => front !== null && keyOf(window) === browserWindows.get(front));
    if (last) return last;
    // It gives its window a name of its own, which stays.
    const dialogs = await Promise.all(windows.map(hasDialog));
    const titles = windowTitles();
    // Some pages change it all the time.
    const called = title();
    const names = await Promise.all(windows.map(tree.name));
    // The name may also say what the page does: "Letter - Audio playing - Chromium". Another window may be called that.
    const page = called?.match(/^.+ [-–] /s)?.[0];
    // Names change first: of two new tabs, only the one that stays is still called that.
    const isShared = titles.filter((one) => one === called).length > 1;
    const isIt = (name?: string | null) =>
      name && (name === called || (page && name.startsWith(page) && !titles.includes(name)));
    const [window, ...more] = windows.filter((_, at) =>
      dialogs.includes(true) ? dialogs[at] : !isShared && isIt(names[at]),
    );
    if (window && more.length === 0 && called !== null) {
      if (front !== null) browserWindows.set(front, keyOf(window));
      return window;
    }
    const named = windows.filter((_, at) => names[at]);
    return named.length > 1 ? null : called ? named[0] : undefined;
  };

  const layersOf = async (own: readonly AtspiNodeRef[]): Promise<Layers> => {
    const window = await windowInFront(own);
    return window && [window, ...((await tree.children(window)) ?? [])];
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
    if (/chrom/i.test(toolkit)) browser = { layers: await layersOf(own), askLayers: () => layersOf(own) };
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
