/**
 * The program's one switch. Whoever wants expansion on or off sets the store's flag; the main process is told
 * here alone. What the user last wished is stored and survives restarts.
 */

import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask, listen, tell, windowBridge } from '#renderer/foundation/bridge.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { activeLocale } from '#renderer/foundation/translation.tsx';
import { pause } from '#shared/pause.ts';
import type { Id } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import { timerBag } from '#shared/timerBag.ts';
import { staticT } from '#shared/translate.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { markOwnOff } from '../off-reminder/offTimes.ts';
import { TURN_ON_REQUEST_EVENT } from '../off-reminder/turnOnRequest.ts';
import { createMacAccess } from '../permissions/macAccess.ts';
import { offerInputSetup } from '../permissions/openInputSetup.ts';
import { aiCommandList, watcherToggle } from './armingMessages.ts';

const WISH_KEY = 'ZQactive';
const HINT_KEY = 'elevationHintShown';
const ACCESS_POLL_MS = 2000;
const INIT_RETRY_MS = 3000;
const WINDOWS_WITHIN_MS = 3000;

interface Followers {
  /** Expansion was switched off by a click on the switch, and by nothing else. */
  switchedOffByUser?(): unknown;
}

export const createExpansionSwitch = (store: WindowStore, followers: Followers = {}) => {
  const timers = timerBag();
  const clicks = requestToken();
  const isWindows = windowBridge()?.platform === 'win32';
  const isLinux = windowBridge()?.platform === 'linux';

  let wasOn = false;
  let lastAccount = store.getState().usersReducer.user;
  let lastToggle: string | null = null;
  let lastCommands = { owner: null as Id | null, text: '[]' };
  /** The program has switched expansion off, not the user: the wish stays. */
  let technicalStop = false;

  const isOn = () => store.getState().generalReducer.watchResources;
  const account = () => store.getState().usersReducer.user;
  const isWanted = () => authService.stringToBoolean(authService.getLocalStorageItem(WISH_KEY));
  const turn = (on: boolean) => void store.dispatch(appActions.toggleResourcesWatcher(on));
  const text = (key: TextKey) => staticT(activeLocale(store.getState()), key);

  const mac =
    windowBridge()?.platform === 'darwin' &&
    createMacAccess(store, {
      isOn,
      isWanted,
      turnOn: () => turn(true),
      stopForNow() {
        technicalStop = true;
        turn(false);
      },
    });

  const windowsAreThere = async () => (await ask('getSecondaryWindowsStatus'))?.initialized === true;
  const provideWindows = async () => {
    if (await windowsAreThere()) return true;
    // Typed triggers need none of them: a window that doesn't load must not keep expansion off.
    await Promise.race([ask('requestSecondaryWindowsInit'), pause(WINDOWS_WITHIN_MS)]);
    return windowsAreThere();
  };

  /** Windows keeps simulated keys from programs with more rights than this one; said once a computer. */
  const hintElevation = async () => {
    // One thing at a time: a newcomer has the tutorial before them.
    if (account()?.resourcesTutorial !== true) return;
    if (authService.getLocalStorageItem(HINT_KEY) === 'true') return;
    if ((await ask('checkSelfElevated')) !== false) return;
    authService.setLocalStorageItem(HINT_KEY, true);
    store.dispatch(setSnackbarMessage(text('header.elevationHint'), 'info'));
  };

  /** Anything may have happened during a wait: what counts is where the switch stands then. */
  const arm = async (turnedOn: boolean): Promise<void> => {
    await provideWindows();
    if (mac && !(await mac.mayArm())) return;
    if (isWindows) await hintElevation();
    if (isLinux) await store.dispatch(offerInputSetup());
    const user = account();
    if (!isOn() || !user?.id || authService.isSigningOut()) return;

    resourceSyncService.setMainActive(true);
    const toggle = watcherToggle(user);
    const toggleText = JSON.stringify(toggle);
    if (toggleText !== lastToggle) {
      lastToggle = toggleText;
      tell('applyWatchToggle', toggle);
    }
    const commands = aiCommandList(user);
    const text = JSON.stringify(commands);
    const { owner, text: before } = lastCommands;
    lastCommands = { owner: user.id, text };
    // Whoever comes without any brings none: the main process has dropped those of the user before.
    const isNews = owner === user.id ? text !== before : commands.length > 0;
    if (!isNews && !(turnedOn && commands.length > 0)) return;
    tell('replaceAICommandList', commands);
  };

  const switchedOn = () => {
    tell('forceHideQuickAccessWindow');
    technicalStop = false;
    authService.setLocalStorageItem(WISH_KEY, true);
    void arm(true);
  };

  const switchedOff = () => {
    resourceSyncService.setMainActive(false);
    lastToggle = null;
    tell('applyWatchToggle', { state: false });
    void ask('closeQuickAccessHeader');
    if (!technicalStop) {
      authService.removeLocalStorageItem(WISH_KEY);
      markOwnOff(account()?.id);
    }
    technicalStop = false;
  };

  /** Brings the switch back to what the user wished, at the start and after interruptions. */
  const restore = () => {
    if (!isWanted()) return;
    if (isOn()) void arm(false);
    else if (mac) mac.check();
    else turn(true);
  };

  const follow = () => {
    if (mac) mac.follow();
    const on = isOn();
    const user = account();
    const before = lastAccount;
    lastAccount = user;
    if (on !== wasOn) {
      wasOn = on;
      if (on) switchedOn();
      else switchedOff();
    } else if (user !== before && (on || user?.id !== before?.id)) {
      // Somebody has come, or the hotkeys and trigger settings may be others now.
      restore();
    }
  };

  /** Whoever clicks on a switch that shows "off" wants it on, also when it has come on by itself just then. */
  const click = async (on: boolean): Promise<void> => {
    const isCurrent = clicks.next();
    if (on === isOn()) return;
    const userId = account()?.id;
    technicalStop = false;
    if (mac) mac.cancel();
    const isStillMeant = () => isCurrent() && isOn() !== on && account()?.id === userId;
    if (on && mac && !(await mac.mayTurnOn(isStillMeant))) return;
    track('watcher_toggled', { enabled: on });
    turn(on);
    if (!on) void followers.switchedOffByUser?.();
  };

  const turnOn = () => {
    void click(true);
  };

  const hideWindows = () => {
    tell('toggleResourcePreview', { state: false });
    tell('toggleQuickAccessWindow', { state: false });
  };

  return {
    click,

    /** Answers how to end it. The main process stays as it is: a reload must not interrupt the user. */
    start(): () => void {
      wasOn = isOn();
      lastAccount = account();
      const ends = [
        store.subscribe(follow),
        listen('SecondaryWindowsInitStatus', ({ status }) => {
          if (status === 'ready') restore();
          if (status !== 'error') return;
          track('secondary_windows_init_error');
          timers.after('init', INIT_RETRY_MS, () => void ask('requestSecondaryWindowsInit'));
        }),
        listen('PowerNotice', (what) => {
          if (what === 'wake') restore();
        }),
        listen('TurnOnRequest', turnOn),
      ];
      window.addEventListener(TURN_ON_REQUEST_EVENT, turnOn);
      window.addEventListener('online', restore);
      window.addEventListener('pagehide', hideWindows);

      // Before the account and the windows are there: the main process expands since the start.
      if (isWanted()) restore();
      else turn(false);
      if (mac) {
        mac.check();
        void mac.poll();
        timers.every('access', ACCESS_POLL_MS, mac.poll);
      }

      return () => {
        window.removeEventListener(TURN_ON_REQUEST_EVENT, turnOn);
        window.removeEventListener('online', restore);
        window.removeEventListener('pagehide', hideWindows);
        for (const end of ends) end();
        clicks.cancel();
        if (mac) mac.dispose();
        timers.stopAll();
      };
    },
  };
};
