/** Power, lock, displays and graphics: after each change the keyboard hook may be deaf, or a window blank. */
import { app, powerMonitor, screen } from 'electron';
import { notify } from '#main/pages.ts';
import { quitState } from '#main/shell/quitting.ts';
import { liveWindows } from '#main/shell/windows/windowSlots.ts';
import { winLog } from '#main/shell/winLog.ts';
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

/** With the graphics a hidden window loses its picture, and would come up blank. */
const repaintSecondaryWindows = () => {
  for (const [kind, window] of liveWindows()) if (kind !== 'MainWindow') window.webContents.invalidate();
};

/**
 * `restoreWindows`: makes those anew that were lost, as after a crash of the graphics. Answers what takes the changes
 * that others hear of.
 */
export const followSystem = (matcher: HookOwner, restoreWindows: () => void) => {
  const onSessionTransition = sessionTransitions(matcher);
  const wake = (reason: string) => () => {
    tellPower('wake');
    repaintSecondaryWindows();
    restoreWindows();
    matcher.forceWatchdogTick();
    onSessionTransition(reason);
  };
  app.on('child-process-gone', (_event, { type, reason }) => {
    if (type !== 'GPU') return;
    winLog(`[GPU] process gone (${reason || 'n/a'}): the secondary windows are repainted`);
    repaintSecondaryWindows();
  });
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
  return onSessionTransition;
};
