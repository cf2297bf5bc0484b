/** Power, lock and displays: after each change the keyboard hook may be deaf. */
import { powerMonitor, screen } from 'electron';
import { notify } from '#main/pages.ts';
import { quitState } from '#main/shell/quitting.ts';
import { timerBag } from '#shared/timerBag.ts';

const SETTLE_MS = 1500;

interface HookOwner {
  noteSessionTransition(): void;
  /** Does nothing when a key came since the given time: then the hook hears. */
  forceReinitialize(reason: string, ifNoKeySince: number): void;
  forceWatchdogTick(): void;
}

/** Tells the matcher at once, and has it begin anew when a burst of changes is over. */
export const sessionTransitions = (matcher: Omit<HookOwner, 'forceWatchdogTick'>) => {
  const timers = timerBag();
  return (reason: string): void => {
    matcher.noteSessionTransition();
    const at = Date.now();
    timers.after('reinitialize', SETTLE_MS, () => matcher.forceReinitialize(reason, at));
  };
};

const tellPower = (state: 'sleep' | 'wake') => {
  for (const kind of ['MainWindow', 'WhisperOverlayWindow'] as const) notify(kind, 'PowerNotice', state);
};

export const followSystem = (matcher: HookOwner): void => {
  const onSessionTransition = sessionTransitions(matcher);
  const wake = (reason: string) => () => {
    tellPower('wake');
    matcher.forceWatchdogTick();
    onSessionTransition(reason);
  };
  powerMonitor.on('suspend', () => tellPower('sleep'));
  powerMonitor.on('lock-screen', () => tellPower('sleep'));
  powerMonitor.on('resume', wake('resume'));
  powerMonitor.on('unlock-screen', wake('unlock'));
  powerMonitor.on('shutdown', () => {
    quitState.isQuitting = true;
    notify('MainWindow', 'PowerNotice', 'shutdown');
  });
  screen.on('display-added', () => onSessionTransition('display-added'));
  screen.on('display-removed', () => onSessionTransition('display-removed'));
  screen.on('display-metrics-changed', (_event, _display, changed) => {
    // A taskbar that moves changes nothing for the keyboard.
    if (changed.some((metric) => metric !== 'workArea')) onSessionTransition('display-metrics');
  });
};
