/** Typed triggers, from the keyboard hook to the pasted snippet: the parts and the system below them, joined. */
import { createInlineMatcher } from './matcher/createInlineMatcher.ts';
import type { MatcherDeps } from './matcher/matcherDeps.ts';
import { matcherRequests } from './matcher/matcherRequests.ts';
import { createOutput, outputRequests } from './output/output.ts';
import { isTerminalName } from './output/terminals.ts';
import { waylandInject } from './output/waylandInject.ts';
import { loadGlobalHookLibrary } from './ports/globalHook.ts';
import { systemClipboard } from './ports/systemClipboard.ts';
import { systemForegroundWindow } from './ports/systemForegroundWindow.ts';
import { systemKeySender } from './ports/systemKeySender.ts';
import { getForegroundLinuxClass } from './ports/x11Windows.ts';

type Needs = Pick<
  MatcherDeps,
  | 'layout'
  | 'resolveDeadKeyOutcome'
  | 'staleModifiers'
  | 'cache'
  | 'cacheEvents'
  | 'ourWindowHasRealFocus'
  | 'systemIdleSec'
  | 'report'
>;

export const joinExpansion = (needs: Needs) => {
  const { platform, env } = process;
  const keys = systemKeySender();
  const windows = systemForegroundWindow();
  const foregroundName = () =>
    platform === 'linux' ? getForegroundLinuxClass() : windows.getForegroundProcessName();

  const output = createOutput({
    platform,
    clipboard: systemClipboard,
    keys,
    windows,
    waylandInject,
    isForegroundTerminal: () => isTerminalName(platform, foregroundName()),
    getForegroundLinuxClass,
    readOsModifiers: () => null,
    ourWindowHasFocus: needs.ourWindowHasRealFocus,
  });
  const matcher = createInlineMatcher({
    ...needs,
    platform,
    env,
    loadHook: loadGlobalHookLibrary,
    keys,
    foreground: windows,
    output,
  });

  return { output, matcher, requests: { ...matcherRequests(matcher, needs), ...outputRequests } };
};
