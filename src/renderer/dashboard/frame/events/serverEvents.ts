/** What the dashboard does about each event of the service. */
import type { BalanceKeeper } from '#renderer/credits/balanceKeeper.ts';
import { refreshSharedTeams } from '#renderer/dashboard/data/teamActions.ts';
import { hasRole } from '#renderer/foundation/account.ts';
import { getUser } from '#renderer/foundation/actions/authActions.ts';
import {
  setAISpeechCreditsLeft,
  setCompanyAISpeechCreditsLeft,
} from '#renderer/foundation/actions/creditActions.ts';
import { settingsActions } from '#renderer/foundation/actions/settingsActions.ts';
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { tell } from '#renderer/foundation/bridge.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { productTelemetry } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { singleFlight } from '#shared/singleFlight.ts';
import { present } from './present.ts';
import { recheckSharedTeams } from './recheckSharedTeams.ts';

type Data = Record<string, unknown>;

interface Owner {
  store: WindowStore;
  balances: BalanceKeeper;
  reloadSoon(): void;
  /** The server has ended this sign-in. */
  revoked(): void;
  shuttingDown(): void;
  invited(): void;
}

export const serverEvents = ({ store, balances, reloadSoon, revoked, shuttingDown, invited }: Owner) => {
  const { dispatch } = store;
  const { user, route, say } = present(store);

  /** One change may raise several events, and a colleague many changes. */
  const reloadAccount = singleFlight(
    async (): Promise<void> => {
      const id = user()?.id;
      // The client's own rules have told the user of a failure.
      if (id) await dispatch(getUser(id)).catch(() => undefined);
    },
    { rerun: true },
  );
  /** The account first: whoever has left a company must not ask for its teams. */
  const reloadMemberships = async (): Promise<void> => {
    await reloadAccount();
    dispatch(refreshSharedTeams());
  };
  const teamsChanged = () => {
    dispatch(refreshSharedTeams());
    invited();
  };
  const syncSnippets = ({ requiresFullSnapshot }: Data) =>
    resourceSyncService.requestSync(
      user()?.id,
      requiresFullSnapshot === true ? { fullResync: true } : undefined,
    );
  const recheckTeams = () => recheckSharedTeams(store);
  const clearMaintenance = ({ id }: Data) =>
    dispatch({ type: actionTypes.CLEAR_MAINTENANCE_WINDOW, payload: { id } });

  const handlers = new Map<string, (data: Data) => unknown>(
    Object.entries({
      credits_updated: ({ ai_speech: left, company }: Data) => {
        if (!user()) return;
        if (typeof left === 'number') {
          dispatch(company === true ? setCompanyAISpeechCreditsLeft(left) : setAISpeechCreditsLeft(left));
        }
        void balances.readOwn();
      },
      company_credits_updated: balances.readCompany,
      email_confirmed: () => {
        if (!user()) return;
        void reloadAccount();
        void balances.readOwn();
        say('success', 'emailConfirm.confirmedSnackbar');
      },
      analytics_updated: (data: Data) => {
        if (route().includes('/usage')) tell('relayAnalyticsUpdated', data);
      },
      whisper_enabled_status_updated: ({ whisperEnabled }: Data) => {
        if (typeof whisperEnabled !== 'boolean') return;
        dispatch(settingsActions.setWhisperEnabledStatus(whisperEnabled));
        tell('setWhisperEnabled', { enabled: whisperEnabled });
      },
      posthog_enabled_status_updated: ({ posthogEnabled }: Data) => {
        if (posthogEnabled === false) productTelemetry.disableTelemetryGlobally();
        if (posthogEnabled !== true || !productTelemetry.enableTelemetryGlobally()) return;
        const account = user();
        if (account) productTelemetry.identifyUser(account.id, { email: account.email });
      },
      telemetry_consent_updated: reloadAccount,
      account_updated: reloadAccount,
      folders_changed: syncSnippets,
      teams_changed: teamsChanged,
      ai_commands_changed: reloadAccount,
      maintenance_window_scheduled: (payload: Data) =>
        dispatch({ type: actionTypes.SET_MAINTENANCE_WINDOW, payload }),
      maintenance_window_completed: clearMaintenance,
      maintenance_window_cancelled: clearMaintenance,
      invitation_sent: invited,
      removed_team_user: recheckTeams,
      team_deleted: recheckTeams,
      company_deleted: () => {
        say('error', 'header.companyDeletedRefreshing');
        reloadSoon();
      },
      new_ticket: ({ title }: Data) => {
        if (!hasRole(user(), 'ROLE_CUSTOMER_SUPPORT')) return;
        if (title) say('info', 'header.newSupportTicketViewInAdmin', { title: String(title) });
        else say('info', 'header.newTicket');
      },
      resource_changed: syncSnippets,
      resource_deleted: syncSnippets,
      team_membership_changed: () => {
        void resourceSyncService.requestSync(user()?.id, { fullResync: true });
        // The account may have come into a company, which pays from now on.
        void reloadMemberships().then(balances.readCompany);
      },
      session_revoked: () => {
        revoked();
        // The service refuses the account now, and that refusal leads out of the session.
        void reloadAccount();
      },
      shutdown: shuttingDown,
    }),
  );
  return {
    handlers,
    reloadAccount,
    /** After a silence, in which anything may have changed. */
    catchUp: () => reloadMemberships().then(invited),
  };
};
