/** Keeps the service's event stream open as long as somebody is signed in and the computer is awake. */

import { createBalanceKeeper } from '#renderer/credits/balanceKeeper.ts';
import { tokenExpiry } from '#renderer/dashboard/account/session/tokenExpiry.ts';
import { fetchCurrentMaintenanceWindow } from '#renderer/dashboard/data/maintenanceActions.ts';
import { resetServerUnreachable } from '#renderer/dashboard/expansion/hotkey/executeResourceByUser.ts';
import { removeUserSSE } from '#renderer/foundation/actions/authActions.ts';
import { AuthHeader, apiClient } from '#renderer/foundation/apiClient.ts';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { listen, windowBridge } from '#renderer/foundation/bridge.ts';
import { isCutOff, isServiceHere } from '#renderer/foundation/isCutOff.ts';
import { serverNow, whenServerTimeReady } from '#renderer/foundation/serverClock.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { errorMessage } from '#shared/plainError.ts';
import { timerBag } from '#shared/timerBag.ts';
import { openEventStream } from './openEventStream.ts';
import { present } from './present.ts';
import { afterLoss } from './reconnection.ts';
import { serverEvents } from './serverEvents.ts';

/** An expired token is renewed within a second or two. Asked with the old one, the service would refuse. */
const RENEWAL_MS = 10_000;
/** Time to read why the window starts anew. */
const RELOAD_MS = 3000;

export interface StreamState {
  status: 'connected' | 'reconnecting' | 'disconnected';
  online: boolean;
  /** Each increase: the user may have been invited to something. */
  invitationsRefresh: number;
}

/** A dialog or a form holds what the user has typed; the window must not start anew under it. */
const userIsBusy = (store: WindowStore): boolean =>
  store.getState().modalReducer.opened ||
  document.querySelector('form, [contenteditable="true"], .ace_editor') !== null;

const tokenHasExpired = (): boolean => {
  const expiry = tokenExpiry(authService.userIsAuthenticated());
  return expiry !== null && expiry * 1000 <= serverNow();
};

export const createEventStream = (store: WindowStore, open = openEventStream) => {
  const { user, say } = present(store);
  const timers = timerBag();
  const watchers = new Set<() => void>();
  let state: StreamState = { status: 'reconnecting', online: !isCutOff(), invitationsRefresh: 0 };
  let closeStream: (() => void) | null = null;
  let endClockWait: (() => void) | null = null;
  let attempts = 0;
  /** Nobody has listened for a while. */
  let wasAway = false;
  let shuttingDown = false;
  let asleep = false;
  /** The stream was refused once: a second time a new token doesn't help. */
  let renewing = false;

  const update = (change: Partial<StreamState>) => {
    state = { ...state, ...change };
    for (const watcher of watchers) watcher();
  };

  const close = () => {
    timers.stop('retry');
    timers.stop('giveUp');
    endClockWait?.();
    endClockWait = null;
    closeStream?.();
    closeStream = null;
  };
  const disconnect = () => {
    close();
    wasAway = true;
    update({ status: 'disconnected' });
  };
  const reload = () => window.location.reload();
  const reloadSoon = () =>
    timers.after('reload', RELOAD_MS, () => (userIsBusy(store) ? reloadSoon() : reload()));

  const balances = createBalanceKeeper(store);
  const events = serverEvents({
    store,
    balances,
    reloadSoon,
    revoked: disconnect,
    shuttingDown: () => {
      shuttingDown = true;
    },
    invited: () => update({ invitationsRefresh: state.invitationsRefresh + 1 }),
  });

  const handle = (name: string, text: string) => {
    try {
      events.handlers.get(name)?.(JSON.parse(text));
    } catch (error) {
      console.error(`[eventStream] ${name} can't be read`, error);
    }
  };

  /**
   * Any request does: the client's rules renew the token and repeat it, or tell the user that the session is over.
   */
  const renewSession = async () => {
    const mayConnect = !renewing;
    renewing = true;
    try {
      await apiClient.get('/secured/sessions', undefined, { background: true });
      if (mayConnect) connect();
    } catch (error) {
      console.warn('[eventStream] the session was not renewed', errorMessage(error));
    }
  };

  const opened = () => {
    renewing = false;
    attempts = 0;
    update({ status: 'connected' });
    resetServerUnreachable();
    // Nothing is replayed: what has changed before this moment was told to nobody.
    void resourceSyncService.requestSync(user()?.id);
    if (!wasAway) {
      void events.reloadAccount();
      return;
    }
    wasAway = false;
    balances.readAll();
    void store.dispatch(fetchCurrentMaintenanceWindow());
    handle('analytics_updated', '{}');
    void events.catchUp();
  };

  const failed = (status?: number) => {
    closeStream = null;
    const random = Math.random();
    const reaction = afterLoss({ status, attempts, shuttingDown, userIsBusy: userIsBusy(store), random });
    if (reaction.next === 'retry') {
      wasAway = true;
      // An announced restart may be over before anybody has to know.
      if (!shuttingDown) update({ status: 'reconnecting' });
      shuttingDown = false;
      timers.after('retry', reaction.afterMs, () => {
        if (reaction.counts) attempts += 1;
        connect();
      });
      return;
    }
    update({ status: 'disconnected' });
    if (reaction.next === 'renew') {
      void renewSession();
      return;
    }
    say('error', 'header.unableToReconnectRefreshing');
    timers.after('giveUp', RELOAD_MS, () => (userIsBusy(store) ? connect() : reload()));
  };

  const connect = (patient = true) => {
    if (asleep) return;
    close();
    update({ status: 'reconnecting' });
    if (patient && tokenHasExpired()) {
      timers.after('retry', RENEWAL_MS, () => connect(false));
      // Perhaps only this computer's clock is ahead.
      endClockWait = whenServerTimeReady(() => {
        if (!tokenHasExpired()) connect();
      });
      return;
    }
    const appVersion = windowBridge()?.appVersion;
    const headers = { ...AuthHeader(), ...(appVersion && { 'X-App-Version': appVersion }) };
    closeStream = open(`${appConfig.api.baseApi}/secured/sse`, headers, { opened, event: handle, failed });
    shuttingDown = false;
  };

  const fallAsleep = () => {
    asleep = true;
    disconnect();
    void store.dispatch(removeUserSSE());
  };

  return {
    state: () => state,
    subscribe(watcher: () => void): () => void {
      watchers.add(watcher);
      return () => watchers.delete(watcher);
    },

    /** Answers how to end it. */
    start(): () => void {
      const online = () => {
        update({ online: true });
        connect();
      };
      const offline = () => {
        if (isServiceHere()) return;
        update({ online: false });
        disconnect();
      };
      window.addEventListener('online', online);
      window.addEventListener('offline', offline);
      const endPower = listen('PowerNotice', (what) => {
        if (what !== 'wake') return fallAsleep();
        asleep = false;
        connect();
      });
      const endBalances = balances.start();
      // New tokens: the open stream still has the old ones.
      let pinged = store.getState().usersReducer.sseConnect;
      const endTokens = store.subscribe(() => {
        const { sseConnect } = store.getState().usersReducer;
        if (sseConnect === pinged) return;
        pinged = sseConnect;
        connect();
      });
      connect();

      return () => {
        window.removeEventListener('online', online);
        window.removeEventListener('offline', offline);
        endPower();
        endBalances();
        endTokens();
        timers.stopAll();
        close();
      };
    },
  };
};
