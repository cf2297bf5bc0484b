/** Typed triggers, from the keyboard hook to the pasted snippet: the parts and the system below them, joined. */
import { guideExpansionReporter } from './guideExpansion.ts';
import { macLetterKeyOn } from './layout/macLetterKey.ts';
import { resolveDeadKeyOutcome } from './layout/resolveDeadKeyOutcome.ts';
import { staleModifiers } from './layout/staleModifiers.ts';
import { systemKeyboardLayout } from './layout/systemKeyboardLayout.ts';
import { createInlineMatcher } from './matcher/createInlineMatcher.ts';
import type { MatcherDeps } from './matcher/matcherDeps.ts';
import { matcherRequests } from './matcher/matcherRequests.ts';
import {
  arrowsIgnoreSelection,
  arrowsLeaveCell,
  holdsOwnDesktop,
  isTerminalName,
  needsTab,
} from './output/applications.ts';
import { createOutput, outputRequests } from './output/output.ts';
import { waylandInject } from './output/waylandInject.ts';
import { readMacTrust } from './permissions/mac/trustReader.ts';
import { loadGlobalHookLibrary } from './ports/globalHook.ts';
import { isComposer } from './ports/inputMethod.ts';
import { desktopInputMethod } from './ports/linux/desktopInputMethod.ts';
import { macSecureInput } from './ports/mac/macSecureInput.ts';
import { readOsModifiers } from './ports/osModifiers.ts';
import { systemForegroundWindow } from './ports/systemForegroundWindow.ts';
import { systemKeySender } from './ports/systemKeySender.ts';
import { windowsKeyHold } from './ports/windows/windowsKeyHold.ts';
import { x11ClipboardChanges } from './ports/x11/x11ClipboardChanges.ts';
import { isX11KeyboardGrabbed } from './ports/x11/x11KeyboardGrab.ts';
import { x11KeyGates } from './ports/x11/x11KeyGates.ts';
import { x11KeyHold } from './ports/x11/x11KeyHold.ts';
import { x11KeyPresses } from './ports/x11/x11KeyPresses.ts';
import { getForegroundLinuxClass, hasX11InputMethod, isX11BrowserInFront } from './ports/x11/x11Windows.ts';
import type { Program } from './program.ts';

type Needs = Pick<Program, 'clipboard'> &
  Pick<MatcherDeps, 'cache' | 'cacheEvents' | 'ourWindowHasRealFocus' | 'systemIdleSec' | 'report'>;
/** Areas that hear the keys, or open a window for a trigger. */
type Listeners = Pick<
  MatcherDeps,
  | 'suggestions'
  | 'offReminder'
  | 'isSnippetSearchInFront'
  | 'windowComes'
  | 'openPicker'
  | 'openReplacement'
  | 'textBeforeCaret'
  | 'diagnoseInjectionBlock'
> & { isForegroundAboveUs?(): boolean | null };

export const joinExpansion = (needs: Needs, listeners: Listeners = {}) => {
  const { platform, env } = process;
  const inputMethod = platform === 'linux' ? desktopInputMethod() : undefined;
  const layout = systemKeyboardLayout(inputMethod);
  const keys = systemKeySender({ macLetterKey: macLetterKeyOn(layout.currentMap) });
  const windows = systemForegroundWindow();
  const foregroundName = () =>
    platform === 'linux' ? getForegroundLinuxClass() : windows.getForegroundProcessName();

  const isForegroundTerminal = () => isTerminalName(platform, foregroundName());

  const output = createOutput({
    platform,
    clipboard: needs.clipboard,
    keys,
    windows,
    ...(platform === 'linux' && {
      keyHold: x11KeyHold(),
      keyGates: x11KeyGates,
      clipboardChanges: x11ClipboardChanges(),
    }),
    ...(platform === 'win32' && { keyHold: windowsKeyHold() }),
    waylandInject,
    isForegroundTerminal,
    getForegroundLinuxClass,
    hasInputMethod: hasX11InputMethod,
    isBrowserInFront: isX11BrowserInFront,
    readOsModifiers,
    ...(platform === 'linux' && {
      heldKey: layout.x11PasteChordBlocked,
      heldStepKeys: layout.x11StepKeysDown,
    }),
    ourWindowHasFocus: needs.ourWindowHasRealFocus,
    ...(listeners.isForegroundAboveUs && { isForegroundAboveUs: listeners.isForegroundAboveUs }),
  });
  const matcher = createInlineMatcher({
    ...needs,
    ...listeners,
    platform,
    env,
    loadHook: loadGlobalHookLibrary,
    keys,
    keyPresses: x11KeyPresses(),
    ...(platform === 'linux' && {
      isKeyboardGrabbed: isX11KeyboardGrabbed,
      holdsOwnDesktop: () => holdsOwnDesktop(getForegroundLinuxClass()),
    }),
    layout,
    ...(inputMethod && { inputMethod }),
    resolveDeadKeyOutcome,
    staleModifiers,
    foreground: windows,
    output,
    reportGuideExpansion: guideExpansionReporter(needs.ourWindowHasRealFocus),
    ...(platform === 'darwin' && { readMacTrust, macSecureInput: macSecureInput() }),
    keepsGrabbedKeyboard: platform === 'linux' && 'electron' in process.versions,
  });

  layout.setOnLayoutCommitted(matcher.readiness.notifyLayoutCommitted);

  const requests = { ...matcherRequests(matcher, { layout, cache: needs.cache }), ...outputRequests };
  return {
    output,
    matcher,
    requests,
    layout,
    keys,
    foreground: windows,
    isForegroundTerminal,
    isBrowserInFront: isX11BrowserInFront,
    foregroundNeedsTab: () => needsTab(platform, foregroundName()),
    /** In the application in front an arrow key starts at the caret, not at the end of what is selected. */
    arrowsIgnoreSelection: () => arrowsIgnoreSelection(foregroundName()),
    /** There a word that isn't known from its keys can't be read. */
    arrowsLeaveCell: () => arrowsLeaveCell(platform, foregroundName()),
    /** An input method has a text that no application has got yet; false where nobody tells. */
    isComposing: () => inputMethod?.isComposing() ?? false,
    /** What the keys type is up to an input method. */
    composes: () =>
      isComposer(inputMethod?.engine() ?? null) || layout.getActiveInputLanguageCategory() === 'cjk',
  };
};

export type Expansion = ReturnType<typeof joinExpansion>;
