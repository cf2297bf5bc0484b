/** Which of Chromium's windows somebody types in, and what stands above its page. */
import type { AccessibleTree, AtspiNodeRef } from '../ports/linux/accessibleTree.ts';
import type { KnownApplications } from './knownApplications.ts';
import { keyOf } from './searchFocused.ts';

export interface WindowSearch {
  tree: AccessibleTree;
  known: KnownApplications;
  /** The window in front, and its title, as long as it is there. */
  front: number | null;
  title(): string | null;
  windowTitles(): readonly string[];
}

/**
 * The window in front, the page, and what stands above that, such as a dialog or an extension's popup. Null where nobody
 * can tell which window is in front.
 */
export type Layers = readonly AtspiNodeRef[] | null | undefined;

/** Only a dialog that has the keyboard calls itself active. */
const hasDialog = async (tree: AccessibleTree, window: AtspiNodeRef): Promise<boolean> => {
  const states = await Promise.all(((await tree.children(window)) ?? []).map(tree.state));
  return states.some((state) => state?.active);
};

/**
 * Chromium calls a field in each of its windows focused, and none of them active. Null where nobody can tell them apart,
 * nothing where none has a name.
 */
const windowInFront = async (
  { tree, known, front, title, windowTitles }: WindowSearch,
  own: readonly AtspiNodeRef[],
): Promise<AtspiNodeRef | null | undefined> => {
  const windows = (await Promise.all(own.map(tree.children))).flatMap((some) => some ?? []);
  const last = windows.find((window) => front !== null && keyOf(window) === known.windows.get(front));
  if (last) return last;
  // It gives its window a name of its own, which stays.
  const dialogs = await Promise.all(windows.map((window) => hasDialog(tree, window)));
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
    if (front !== null) known.windows.set(front, keyOf(window));
    return window;
  }
  const named = windows.filter((_, at) => names[at]);
  return named.length > 1 ? null : called ? named[0] : undefined;
};

export const layersInFront = async (search: WindowSearch, own: readonly AtspiNodeRef[]): Promise<Layers> => {
  const window = await windowInFront(search, own);
  return window && [window, ...((await search.tree.children(window)) ?? [])];
};
