import type { AccessibleTree, AtspiNodeRef } from '../ports/linux/accessibleTree.ts';

/** What is known of the applications on the bus, as long as they live. */
export interface KnownApplications {
  pids: Map<string, number>;
  woken: Set<string>;
  toolkits: Map<string, string>;
  /** What held the last field that was found there. */
  around: Map<string, AtspiNodeRef>;
  /** How often one didn't say in time which of its objects has the keyboard. */
  late: Map<string, number>;
  /** Which of a browser's windows on the screen is which on the bus. */
  windows: Map<number, string>;
}

export const newKnownApplications = (): KnownApplications => ({
  pids: new Map(),
  woken: new Set(),
  toolkits: new Map(),
  around: new Map(),
  late: new Map(),
  windows: new Map(),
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

/** The one of these bus names whose process it is. */
export const applicationOf = async (
  tree: AccessibleTree,
  { pids }: KnownApplications,
  names: readonly string[],
  pid: number | null,
): Promise<string | null> => {
  const isIt = (name: string) => pids.get(name) === pid;
  const remembered = names.find(isIt);
  if (remembered) return remembered;
  await Promise.all(
    names
      .filter((name) => !pids.has(name))
      .map(async (name) => {
        const owner = await tree.processOf(name);
        if (owner) pids.set(name, owner);
      }),
  );
  return names.find(isIt) ?? null;
};
