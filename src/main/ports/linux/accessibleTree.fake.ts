import type { ScreenRect } from '../foregroundWindow.ts';
import type { AccessibleTree, AtspiNodeRef } from './accessibleTree.ts';

export interface FakeElement {
  /** Its parent's path; absent for what hangs below the application itself. */
  in?: string;
  focused?: boolean;
  active?: boolean;
  showing?: boolean;
  oneLine?: boolean;
  /** Its parent no longer holds it. */
  left?: boolean;
  /** How many it says to have, when that differs. */
  children?: number;
  /** The child in which the caret stands. */
  caretIn?: string;
  role?: string;
  name?: string;
  text?: string;
  /** Absent: the element holds no text. */
  caret?: number;
  box?: ScreenRect;
  /** By offset, on the screen. */
  characters?: Record<number, ScreenRect>;
  /** Where the element stands in its window, when that differs. */
  windowOffset?: { x: number; y: number };
}

export interface FakeApplication {
  pid: number;
  toolkit?: string;
  /** Its window, in its own units. */
  window?: ScreenRect;
  /** Some don't answer which of their objects has the focus. */
  tellsFocus?: boolean;
  elements: Record<string, FakeElement>;
}

/** Applications by their bus names; `calls` names every question that was asked. */
export const fakeAccessibleTree = (applications: Record<string, FakeApplication>) => {
  const calls: string[] = [];
  const state = { connected: true };
  const find = ({ dest, path }: AtspiNodeRef) => applications[dest]?.elements[path];
  const asked = async <T>(name: string, answer: T): Promise<T> => {
    calls.push(name);
    return answer;
  };
  const childrenOf = ({ dest, path }: AtspiNodeRef) =>
    Object.entries(applications[dest]?.elements ?? {})
      .filter(([, element]) => !element.left && (element.in ?? '/root') === path)
      .map(([child]) => ({ dest, path: child }));

  const tree: AccessibleTree = {
    connect: async () => state.connected,
    disconnect() {},
    applications: () =>
      asked(
        'applications',
        Object.keys(applications).map((dest) => ({ dest, path: '/root' })),
      ),
    childCount: (node) => asked('childCount', find(node)?.children ?? childrenOf(node).length),
    children: (node) => asked('children', childrenOf(node)),
    indexInParent: (node) => asked('indexInParent', find(node)?.left ? -1 : 0),
    childAtCaret(node) {
      const path = find(node)?.caretIn;
      return asked('childAtCaret', path ? { dest: node.dest, path } : null);
    },
    processOf: (dest) => asked('processOf', applications[dest]?.pid ?? null),
    wake: (dest) => asked(`wake ${dest}`, undefined),
    focusedObjects({ dest, path: top }) {
      const { elements, tellsFocus = true } = applications[dest]!;
      const isWithin = (path = '/root'): boolean =>
        path === top || (path !== '/root' && isWithin(elements[path]?.in));
      const focused = Object.keys(elements).filter((path) => elements[path]!.focused && isWithin(path));
      return asked('focusedObjects', tellsFocus ? focused.map((path) => ({ dest, path })) : null);
    },
    toolkitOf: (dest) => asked('toolkitOf', applications[dest]?.toolkit ?? 'gtk'),
    state: (node) => {
      const { focused = false, active = false, showing = true, oneLine = false } = find(node) ?? {};
      return asked('state', { focused, active, showing, oneLine });
    },
    role: (node) => asked('role', find(node)?.role ?? 'text'),
    name: (node) => asked('name', find(node)?.name ?? ''),
    caretOffset: (node) => asked('caretOffset', find(node)?.caret ?? null),
    text: (node, start, end) =>
      asked('text', find(node)?.text?.slice(start, end < 0 ? undefined : end) ?? null),
    characterBox(node, offset, from) {
      const element = find(node);
      const box = element?.characters?.[offset] ?? null;
      const { x, y } = (from === 'window' && element?.windowOffset) || { x: 0, y: 0 };
      return asked('characterBox', box && { ...box, x: box.x - x, y: box.y - y });
    },
    box: (node) => asked('box', find(node)?.box ?? null),
    windowBox: (dest) => asked('windowBox', applications[dest]?.window ?? null),
    switchOn: () => asked('switchOn', true),
    hold() {},
  };
  return { tree, calls, state };
};
