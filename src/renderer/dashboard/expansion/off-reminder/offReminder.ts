/** Reminds the user that expansion is off: in the dashboard, at the start, and when they type one of their triggers. */

import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask, listen, windowBridge } from '#renderer/foundation/bridge.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { tDirect } from '#renderer/foundation/translation.tsx';
import {
  clearSnackbarForAction,
  OFF_REMINDER_STOP_ACTION,
  OFF_REMINDER_STOP_EVENT,
} from '#renderer/ui/snackbarActions.ts';
import type { OffReminderSettings } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';
import { readTriggerSettings, saveTriggerSettings } from '../switch/triggerSettings.ts';
import {
  endOffPeriod,
  markOffLaunchNotice,
  markOffTypedNotice,
  OFF_NOT_NOW_SNOOZE_MS,
  offLaunchNoticeDue,
  offQuietUntilFor,
  offReminderEnabledFor,
  offTypedNotices,
  ownOffAt,
  takeOffLaunchCheck,
  takeOffNoteTurn,
  triggersStateWithOffReminder,
} from './offTimes.ts';

/** Long enough for the switch to come back on as it was in the last run. */
const SETTLE_MS = 1500;

export const createOffReminder = (store: WindowStore, openDialog: () => void) => {
  const timers = timerBag();
  let snoozedUntil = 0;
  let lastSent = '';
  let wasOn = false;

  const account = () => store.getState().usersReducer.user;
  const isOn = () => store.getState().generalReducer.watchResources;
  const isWanted = () => authService.stringToBoolean(authService.getLocalStorageItem('ZQactive'));
  /** It comes on by itself in a moment; on macOS only if the permission is there. */
  const isStarting = () => isWanted() && !isOn() && !store.getState().generalReducer.macA11yGateResolved;

  const settings = (): OffReminderSettings => {
    const user = account();
    const { activationMode, inlineExpansionStyle, inlineExpandOnPunctuation } = readTriggerSettings(
      user?.triggersState,
    );
    return {
      on: Boolean(user?.id) && offReminderEnabledFor(user),
      how: activationMode === 'hotkey' ? 'hotkey' : inlineExpansionStyle,
      punctuation: inlineExpandOnPunctuation,
      hotkey: user?.hotkey ?? null,
      quietFrom: ownOffAt(user?.id),
      quietUntil: offQuietUntilFor(user?.id),
      snoozedUntil,
      notified: offTypedNotices(user?.id),
    };
  };

  /** Answers whether the main process listens now. */
  const configure = async (): Promise<boolean> => {
    if (isStarting()) return false;
    const next = settings();
    lastSent = JSON.stringify([next, isOn()]);
    return (await ask('configureOffReminder', next)) === true;
  };
  const configureIfChanged = () => {
    if (!isStarting() && JSON.stringify([settings(), isOn()]) !== lastSent) void configure();
  };

  const follow = () => {
    const on = isOn();
    if (on && !wasOn) {
      endOffPeriod(account()?.id);
      store.dispatch(clearSnackbarForAction(OFF_REMINDER_STOP_ACTION));
    }
    wasOn = on;
    // The switch, which hears of the same change, speaks to the main process first.
    timers.after('configure', 0, configureIfChanged);
  };

  const checkAtStart = () => {
    const user = account();
    if (!user?.id || !takeOffLaunchCheck()) return;
    if (isOn() || isWanted() || !offReminderEnabledFor(user) || !offLaunchNoticeDue(user.id)) return;
    markOffLaunchNotice(user.id);
    openDialog();
    if (!document.hasFocus()) void ask('showOffLaunchNotice');
  };

  const stopReminding = async () => {
    const id = account()?.id;
    if (!id) return;
    const saved = await store.dispatch(saveTriggerSettings(id, triggersStateWithOffReminder(false)));
    store.dispatch(
      saved
        ? setSnackbarMessage(tDirect('offReminder.remindersOff'), 'info')
        : setSnackbarMessage(tDirect('profile.autosaveFailed'), 'error'),
    );
  };
  const onStop = () => void stopReminding();

  return {
    stopReminding,
    notNow(): void {
      snoozedUntil = Date.now() + OFF_NOT_NOW_SNOOZE_MS;
      void configure();
    },

    /** Once for each account it says what happens to the keys meanwhile. */
    async switchedOffByUser(): Promise<void> {
      const user = account();
      if (!user?.id) return;
      const listens = await configure();
      if (isOn() || !listens || !offReminderEnabledFor(user) || !takeOffNoteTurn(user.id)) return;
      const call = { label: tDirect('offReminder.dontRemind'), action: OFF_REMINDER_STOP_ACTION };
      store.dispatch(setSnackbarMessage(tDirect('offReminder.offNote'), 'info', call));
    },

    /** Answers how to end it. */
    start(): () => void {
      wasOn = isOn();
      const ends = [
        store.subscribe(follow),
        listen('OffReminderTyped', ({ notified, at }) => {
          if (notified) markOffTypedNotice(account()?.id, at);
          configureIfChanged();
        }),
      ];
      window.addEventListener(OFF_REMINDER_STOP_EVENT, onStop);
      if (windowBridge()) {
        timers.after('configure', 0, configureIfChanged);
        timers.after('launch', SETTLE_MS, checkAtStart);
      }
      return () => {
        window.removeEventListener(OFF_REMINDER_STOP_EVENT, onStop);
        for (const end of ends) end();
        timers.stopAll();
      };
    },
  };
};
