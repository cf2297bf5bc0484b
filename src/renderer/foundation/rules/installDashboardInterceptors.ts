import { staticT } from '#shared/translate.ts';
import { adminAddErrorMessage } from '../actions/errorReport.ts';
import type { RequestFailure } from '../requestPolicy.ts';
import type { WindowStore } from '../store.ts';
import { activeLocale } from '../translation.tsx';
import { forceSignOut, leaveSession, reopenEventStreamSoon } from './dashboardSession.ts';
import { installRules } from './installRules.ts';
import { createSystemFacts } from './systemFacts.ts';

interface ServerWords {
  message?: unknown;
  error?: { message?: unknown };
}

const firstText = (...texts: unknown[]): string | undefined =>
  texts
    .filter((text) => typeof text === 'string')
    .map((text) => text.trim())
    .find(Boolean);

export const installDashboardInterceptors = (store: WindowStore): void => {
  const system = createSystemFacts();
  const leave = (failure?: RequestFailure): Promise<void> => {
    if (failure) {
      const { method = 'get', url } = failure.config ?? {};
      const message = `User Not Found: ${method.toUpperCase()} ${url} ${failure.response?.status}`;
      void store.dispatch(adminAddErrorMessage({ message }));
    }
    return leaveSession();
  };

  installRules({
    window: 'dashboard',
    store,
    systemFacts: system.facts,
    beforeRequest: system.waitForLayout,
    serverMessage: ({ response, message, code }) => {
      const words = response?.data as ServerWords | undefined;
      return (
        // An error with a code is the client's own, whose words are English.
        firstText(words?.error?.message, words?.message, code ? undefined : message) ??
        staticT(activeLocale(store.getState()), 'header.genericServerError')
      );
    },
    onNewTokens: reopenEventStreamSoon,
    endSession: forceSignOut,
    leave,
  });
};
