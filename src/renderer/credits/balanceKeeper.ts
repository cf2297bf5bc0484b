/** The dashboard alone hears of it when a balance changes. It reads the new one and tells the other windows. */
import {
  applyCreditsState,
  getCompanyCredits,
  getUserCredits,
} from '#renderer/foundation/actions/creditActions.ts';
import { listen, tell } from '#renderer/foundation/bridge.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { singleFlight } from '#shared/singleFlight.ts';
import { speechIdentity } from './speechCreditSource.ts';

export type BalanceKeeper = ReturnType<typeof createBalanceKeeper>;

export const createBalanceKeeper = ({ dispatch, getState }: WindowStore) => {
  const account = () => speechIdentity(getState().usersReducer.user ?? {});

  // The last read always begins after the last change that was heard of.
  const readOwn = singleFlight(
    async () => {
      const { userId } = account();
      const read = userId ? (await dispatch(getUserCredits(userId)))?.data : undefined;
      if (!read) return;
      const { aiCredits = null, aiSpeechCredits = null } = read;
      tell('relayCreditsState', { userAiCredits: aiCredits, aiSpeechCredits });
    },
    { rerun: true },
  );
  const readCompany = singleFlight(
    async () => {
      const { companyId } = account();
      const read = companyId ? (await dispatch(getCompanyCredits(companyId)))?.data : undefined;
      if (!read) return;
      const { aiCredits = null, aiSpeechCredits = null } = read;
      tell('relayCreditsState', { companyAiCredits: aiCredits, companyAiSpeechCredits: aiSpeechCredits });
    },
    { rerun: true },
  );
  const readAll = () => {
    void readOwn();
    void readCompany();
  };

  return {
    readOwn,
    readCompany,
    readAll,
    /** Answers how to end it. */
    start(): () => void {
      const ends = [
        listen('CreditsState', (state) => dispatch(applyCreditsState(state))),
        listen('relayCreditsRefresh', readAll),
        listen('requestDashboardCredits', readAll),
      ];
      return () => {
        for (const end of ends) end();
      };
    },
  };
};
