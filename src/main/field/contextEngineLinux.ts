import { logger } from '#main/log.ts';
import type { ScreenRect } from '#main/ports/foregroundWindow.ts';
import { pause } from '#shared/pause.ts';
import { singleFlight } from '#shared/singleFlight.ts';
import { type AccessibleTree, type AtspiNodeRef, GTK4_TEXT } from '../ports/linux/accessibleTree.ts';
import type { Layers } from './browserLayers.ts';
import { caretPlace } from './caretPlace.ts';
import { type Found, findFocused } from './findFocused.ts';
import { newKnownApplications, toolkitOf } from './knownApplications.ts';
import { type FoundField, keyOf, PAGE } from './searchFocused.ts';

const log = logger('contextEngineLinux');

const BACK_OFF_MS = { first: 2000, most: 60_000 };
const HOLD_MS = 400;
const PARAGRAPH_UNITS = 600;
const ROLE_COMES_MS = 20;
const PLACE_COMES_MS = 100;
const PLACE_TRIES = 4;

const SAFE_ROLES = new Set(['text', 'entry', 'document_text', 'paragraph', 'document_frame']);
const PASSWORD_ROLES = new Set(['password_text', 'password text']);
export const isSafeRole = (role: string): boolean => SAFE_ROLES.has(role);
export const isPasswordRole = (role: string): boolean => PASSWORD_ROLES.has(role);

export interface LinuxFieldContext {
  /** The end of the element's text. */
  paragraph: string;
  role: string;
}

/** Reads the text field that has the keyboard, over the desktop's accessibility bus. Nothing rejects. */
export interface LinuxFieldReader {
  readLinuxCaretRect(): Promise<ScreenRect | null>;
  /** The last caret was there, but where it is said to stand isn't believed. */
  lastLinuxCaretNullByPolicy(): boolean;
  linuxCaretElementKey(): string | null;
  /** Null where there is no telling, as in every terminal. */
  linuxFieldIsPassword(): Promise<boolean | null>;
  linuxFieldIsOneLine(): Promise<boolean>;
  readLinuxTextBeforeCaret(characters?: number): Promise<string | null>;
  readLinuxContext(): Promise<LinuxFieldContext | null>;
  ensureLinuxA11yEnabled(): Promise<void>;
  holdGdbusSpawns(until: Promise<unknown>, limitMs?: number): void;
  /** The user clicked or pressed Tab: a search that found nothing may find something now. */
  noteFocusMoved(): void;
}

export interface LinuxFieldDeps {
  tree: AccessibleTree;
  isEnabled: boolean;
  focusedWindow(): number | null;
  focusedPid(): number | null;
  focusedTitle(): string | null;
  /** The processes that have a window. */
  windowPids(): ReadonlySet<number>;
  /** Of all windows. */
  windowTitles(): readonly string[];
  focusedWindowRect(): ScreenRect | null;
  switchOnToolkitAccessibility(): Promise<string>;
}

interface Place extends Pick<FoundField, 'window' | 'page'>, Pick<Found, 'layers' | 'askLayers'> {
  /** The window that was in front. */
  front: number | null;
  /** It belongs to the application in front, and to no other one. */
  isOwn: boolean;
}

export const createLinuxFieldReader = (deps: LinuxFieldDeps): LinuxFieldReader => {
  const { tree, isEnabled, focusedWindow, focusedPid, focusedTitle, focusedWindowRect } = deps;
  const { windowPids, windowTitles } = deps;
  let known = newKnownApplications();
  let cached: AtspiNodeRef | null = null;
  /** Where that one was found. */
  let place: Place = { front: null, isOwn: false };
  let distrusted: string | null = null;
  let nullByPolicy = false;
  let backOff = { until: 0, length: BACK_OFF_MS.first, pid: null as number | null };
  let frontIsOnBus = false;

  const clearBackOff = () => {
    backOff = { until: 0, length: BACK_OFF_MS.first, pid: null };
  };
  const restLonger = () => {
    const { length } = backOff;
    backOff = {
      until: Date.now() + length,
      length: Math.min(2 * length, BACK_OFF_MS.most),
      pid: focusedPid(),
    };
  };
  /** What isn't found in one application says nothing about the next. */
  const isResting = () => Date.now() < backOff.until && focusedPid() === backOff.pid;

  /** Browsers call a field focused also while another window has the keyboard, another tab, or a dialog above it. */
  const isInFront = async (): Promise<boolean> => {
    const { front, page, layers, askLayers } = place;
    if (focusedWindow() !== front) return false;
    const [index, layersNow] = await Promise.all([page && tree.indexInParent(page), askLayers?.()]);
    const keysOf = (some: Layers) => some?.map(keyOf).join();
    return (index ?? 0) >= 0 && keysOf(layersNow) === keysOf(layers);
  };

  /** Where the application in front is unknown, only a window that calls itself active shows that it is the field's. */
  const isSurelyTypedIn = async (element: AtspiNodeRef): Promise<boolean> => {
    const { isOwn, window } = place;
    if (isOwn || !window) return isOwn;
    return (await isToolkitTrusted(element)) && (await tree.state(window))?.active === true;
  };

  const find = (front: number | null): Promise<Found> => {
    // Asked later it may be another window's.
    const title = () => (focusedWindow() === front ? focusedTitle() : null);
    return findFocused({ tree, known, focusedPid, front, title, windowPids, windowTitles });
  };

  const search = async (): Promise<AtspiNodeRef | null> => {
    if (isResting()) return null;
    const front = focusedWindow();
    const { field, application, layers, askLayers }: Found = (await tree.connect())
      ? await find(front)
      : { field: null, application: null };
    const element = field?.element ?? null;
    frontIsOnBus = application !== null;
    if (element) clearBackOff();
    else {
      restLonger();
      known = { ...newKnownApplications(), late: known.late, windows: known.windows };
      if (!application) tree.disconnect();
    }
    if (!element || distrusted !== keyOf(element)) distrusted = null;
    cached = element;
    place = { ...field, layers, askLayers, front, isOwn: application !== null && layers !== null };
    return element;
  };

  /** The element of the last answer as long as it has the keyboard, else the one that has it now. */
  const focusedElement = singleFlight(
    async (): Promise<AtspiNodeRef | null> => {
      if (cached && (await tree.connect()) && (await isInFront()) && (await tree.state(cached))?.focused) {
        return cached;
      }
      cached = null;
      return search();
    },
    // The keyboard may have moved on while the first one asked.
    { rerun: true },
  );

  const distrust = (element: AtspiNodeRef): null => {
    distrusted = keyOf(element);
    nullByPolicy = true;
    return null;
  };

  const isToolkitTrusted = async ({ dest }: AtspiNodeRef): Promise<boolean> =>
    !/chrom/i.test(await toolkitOf(tree, known, dest));

  const readCaret = async (): Promise<ScreenRect | null> => {
    nullByPolicy = false;
    const element = await focusedElement();
    if (!element) return null;
    if (distrusted === keyOf(element)) return distrust(element);
    if (!(await isToolkitTrusted(element))) {
      const toolkit = known.toolkits.get(element.dest);
      log.info(`${element.dest} toolkit='${toolkit}' — caret geometry untrusted; window anchor takes over`);
      return distrust(element);
    }
    const toolkit = await toolkitOf(tree, known, element.dest);
    for (let left = PLACE_TRIES; left > 0; left -= 1) {
      // Firefox works out where things stand only once somebody asks.
      if (left < PLACE_TRIES) await pause(PLACE_COMES_MS);
      const offset = await tree.caretOffset(element);
      if (offset === null) {
        cached = null;
        return null;
      }
      const window = focusedWindowRect();
      const place = await caretPlace(tree, { element, offset, toolkit, window, mayGuess: left === 1 });
      if (place) return place === 'refused' ? distrust(element) : place;
    }
    return null;
  };

  const readCaretOnce = singleFlight(async (): Promise<ScreenRect | null> => {
    try {
      return await readCaret();
    } catch (error) {
      log.warn('caret read failed:', error);
      return null;
    }
  });

  const roleOf = async (element: AtspiNodeRef): Promise<string> => {
    const role = await tree.role(element);
    if (role !== 'invalid') return role ?? '';
    // The application is only now building its tree.
    await pause(ROLE_COMES_MS);
    return (await tree.role(element)) ?? '';
  };

  /** Null where the element can't tell. */
  const isForPasswords = async (element: AtspiNodeRef): Promise<boolean | null> => {
    const role = await roleOf(element);
    if (!role || role === 'terminal') return null;
    const offset = (await tree.caretOffset(element)) ?? -1;
    // A page has the keyboard itself until its fields are known; with a long one that takes seconds.
    if (role === PAGE && offset < 0) return null;
    // Some fields of GTK 4 say no more than that: they hide their text.
    if (role === GTK4_TEXT && offset > 0) return (await tree.text(element, offset - 1, offset)) === '';
    return isPasswordRole(role);
  };

  return {
    readLinuxCaretRect: async () => (isEnabled ? readCaretOnce() : null),
    lastLinuxCaretNullByPolicy: () => nullByPolicy,
    linuxCaretElementKey: () => cached && keyOf(cached),
    async linuxFieldIsPassword() {
      if (!isEnabled) return null;
      try {
        const element = await focusedElement();
        const isPassword = element && (await isForPasswords(element));
        return isPassword || (element && (await isSurelyTypedIn(element))) ? isPassword : null;
      } catch (error) {
        log.warn('role read failed:', error);
        return null;
      }
    },
    async linuxFieldIsOneLine() {
      if (!isEnabled) return false;
      try {
        const element = await focusedElement();
        return element !== null && (await tree.state(element))?.oneLine === true;
      } catch (error) {
        log.warn('state read failed:', error);
        return false;
      }
    },
    async readLinuxTextBeforeCaret(characters = 24) {
      if (!isEnabled || !cached) return null;
      const element = cached;
      if (!(await tree.state(element))?.focused) {
        cached = null;
        return null;
      }
      if (!(await isInFront()) || !(await isSurelyTypedIn(element))) return null;
      // Browsers tell of a change some time later: whoever checks a deletion would delete once more.
      if (!isSafeRole(await roleOf(element)) || !(await isToolkitTrusted(element))) return null;
      const offset = await tree.caretOffset(element);
      if (offset === null || offset < 0) return null;
      if (offset === 0) return '';
      return tree.text(element, Math.max(0, offset - Math.max(1, characters)), offset);
    },
    async readLinuxContext() {
      if (!isEnabled) return null;
      try {
        if (!(await tree.connect())) {
          log.info('AT-SPI unavailable (no bus address)');
          return null;
        }
        const { field } = await find(focusedWindow());
        const element = field?.element ?? null;
        const role = element ? await roleOf(element) : '';
        if (isPasswordRole(role)) log.info('password field — reading nothing');
        if (!element || !isSafeRole(role)) return null;
        const text = await tree.text(element, 0, -1);
        return text?.trim() ? { paragraph: text.slice(-PARAGRAPH_UNITS), role } : null;
      } catch (error) {
        log.warn('read failed:', error);
        return null;
      }
    },
    async ensureLinuxA11yEnabled() {
      if (!isEnabled) return;
      const setting = await deps.switchOnToolkitAccessibility();
      const bus = (await tree.switchOn().catch(() => false)) ? 'ok' : 'fail';
      log.info(`a11y enable: gsettings=${setting} bus IsEnabled=${bus}`);
    },
    holdGdbusSpawns: (until, limitMs = HOLD_MS) => tree.hold(until, limitMs),
    noteFocusMoved() {
      if (frontIsOnBus) clearBackOff();
    },
  };
};
