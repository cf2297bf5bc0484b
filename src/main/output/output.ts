import type { RequestHandlers } from '../handlers.ts';
import type { ClipboardChanges, ClipboardPort } from '../ports/clipboard.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '../ports/foregroundWindow.ts';
import type { KeyGates } from '../ports/keyGates.ts';
import { type KeyHold, noKeyHold } from '../ports/keyHold.ts';
import type { KeySender } from '../ports/keySender.ts';
import type { KeyName } from '../ports/keys.ts';
import type { ModifierState } from '../ports/osModifiers.ts';
import { isSpreadsheet, keepsLastBlank } from './applications.ts';
import { withOrdinaryLastBlank } from './clipboardHtml.ts';
import { readClipboardText } from './clipboardSnapshot.ts';
import { tandrivelDateExamplesNow } from './dateLocale.ts';
import { createPasteChords, type PasteChords } from './foregroundPasteKeys.ts';
import { htmlToPlainText } from './htmlToText.ts';
import { type PasteModifierWait, waitPasteModifiersClear } from './pasteModifierGuard.ts';
import { createPasteStrokes, type PasteStrokes } from './pasteStrokes.ts';
import { createPrimaryMirror, type PrimaryMirror } from './primaryMirror.ts';
import { createSnippetExpander, type ExpandOptions, type ExpandResult } from './snippetExpander.ts';
import { takeBack } from './takeBack.ts';
import { createUserClipboard, type UserClipboard } from './userClipboard.ts';
import type { WaylandInject } from './waylandInject.ts';

export interface OutputDeps {
  platform: NodeJS.Platform;
  clipboard: ClipboardPort;
  clipboardChanges?: ClipboardChanges;
  keys: KeySender;
  keyHold?: KeyHold;
  keyGates?: () => KeyGates | null;
  windows: ForegroundWindow;
  waylandInject: WaylandInject;
  isForegroundTerminal(): boolean;
  getForegroundLinuxClass(): string | null;
  /** On X11: whether an input method runs. */
  hasInputMethod?(): boolean;
  /** On X11: whether the window in front shows pages of the web. */
  isBrowserInFront?(): boolean;
  /** The modifiers that the user holds; null where the system does not tell. */
  readOsModifiers(): ModifierState | null;
  /** On X11: the name of one modifier that the user holds. */
  heldKey?(): string | null;
  heldStepKeys?(): readonly KeyName[];
  /** One of the program's own windows has the keyboard. */
  ourWindowHasFocus(): boolean;
  isForegroundAboveUs?(): boolean | null;
}

/** How snippets reach the application in front. */
export interface Output extends UserClipboard, PasteChords {
  expandResourceValue(value: string | null | undefined, options?: ExpandOptions): Promise<ExpandResult>;
  waitPasteModifiersClear(): Promise<PasteModifierWait>;
  /** The clipboard's text as the user knows it, also while a snippet lies there. */
  readUserClipboardText(): Promise<string>;
  primaryMirror: PrimaryMirror;
  waylandInject: WaylandInject;
  /** The keys that paste and lead through a form, for whatever lies on the clipboard. */
  strokes: PasteStrokes;
  /** What the user types from now on arrives once `isOver`, where the keyboard is by then. It never takes long. */
  holdKeysUntil(isOver: () => boolean): void;
  /** Whether what the user typed on may stand in front of the last paste. */
  wasOvertaken(): boolean;
  /** The application in front needs time between keys. */
  losesQuickKeys(): boolean;
  /** The keys that delete so many typed characters. It asks for the application in front: never while keys are pressed. */
  takeBack(characters: number): ReturnType<typeof takeBack>;
  /** Right after keys: whether the target has read them by now. */
  patienceWith: KeyHold['patienceWith'];
  /** The same from the keys on that `press` sends; answers whether the target was in front. */
  pressThenHold(target: ForegroundWindowRef | null, press: () => void, isOver: () => boolean): boolean;
}

export const createOutput = (deps: OutputDeps): Output => {
  const { platform, clipboard, windows, waylandInject, readOsModifiers, keyHold = noKeyHold } = deps;
  const lender = createUserClipboard(clipboard, deps.clipboardChanges, keyHold, (content) =>
    content.html && keepsLastBlank(deps.getForegroundLinuxClass())
      ? { ...content, html: withOrdinaryLastBlank(content.html) }
      : content,
  );
  const userClipboard: UserClipboard = {
    ...lender,
    borrow() {
      if (!waylandInject.isActive()) keyHold.prepare();
      return lender.borrow();
    },
  };
  const primaryMirror = createPrimaryMirror({ ...deps, isToBeCleared: lender.isToBeCleared });
  const pasteChords = createPasteChords({
    ...deps,
    getForegroundProcessName: () => windows.getForegroundProcessName(),
    primaryMirror,
  });
  const waitForModifiers = () => waitPasteModifiersClear({ read: readOsModifiers, platform });
  const inSheet = () =>
    isSpreadsheet(platform === 'linux' ? deps.getForegroundLinuxClass() : windows.getForegroundProcessName());
  const takeBackThere: Output['takeBack'] = (characters) => takeBack(characters, inSheet());
  const strokes = createPasteStrokes({
    ...deps,
    takeBack: takeBackThere,
    primaryMirror,
    pasteChords,
    wayland: waylandInject,
    waitPasteModifiersClear: waitForModifiers,
  });

  const holdKeysUntil = (isOver: () => boolean) => {
    if (waylandInject.isActive()) return;
    keyHold.prepare();
    void keyHold.until(isOver);
  };

  return {
    ...pasteChords,
    ...userClipboard,
    strokes,
    holdKeysUntil,
    wasOvertaken: strokes.wasOvertaken,
    losesQuickKeys: strokes.losesQuickKeys,
    patienceWith: strokes.patienceWith,
    takeBack: takeBackThere,
    pressThenHold(target, press, isOver) {
      if (!waylandInject.isActive()) keyHold.prepare();
      const isInFront = windows.whileInFront(target, () => {
        keyHold.aim();
        press();
        keyHold.begin();
      });
      if (isInFront) holdKeysUntil(isOver);
      return isInFront;
    },
    expandResourceValue: createSnippetExpander({
      ...deps,
      strokes,
      userClipboard,
      primaryMirror,
      onWayland: waylandInject.isActive,
    }),
    waitPasteModifiersClear: waitForModifiers,
    readUserClipboardText: async () =>
      userClipboard.resolveUserClipboardText(await readClipboardText(clipboard)),
    primaryMirror,
    waylandInject,
  };
};

export const outputRequests = {
  getDateChipExamples: () => tandrivelDateExamplesNow(),
  htmlToPlainTextForPage: (html) => htmlToPlainText(html),
} satisfies Partial<RequestHandlers>;
