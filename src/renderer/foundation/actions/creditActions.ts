/** What the account and its company have left to spend. */
import type { CreditsState, Id } from '#shared/records.ts';
import type { CreditBalances } from '../account.ts';
import { type ActionType, actionTypes } from '../actionTypes.ts';
import { apiClient, type Wrapped } from '../apiClient.ts';
import type { AppThunk } from '../store.ts';

type Balances = Wrapped<CreditBalances | undefined>;

/** Answers null when the balances couldn't be read. */
export const getUserCredits =
  (userId: Id): AppThunk<Promise<Balances | null>> =>
  async (dispatch) => {
    dispatch({ type: actionTypes.GET_USER_CREDITS_REQUEST, payload: { loader: true } });
    try {
      const { data } = await apiClient.get<Balances>(`/secured/users/${userId}/credits`);
      const payload = { loader: false, credits: data.data ?? {} };
      dispatch({ type: actionTypes.GET_USER_CREDITS_SUCCESS, payload });
      return data;
    } catch {
      dispatch({ type: actionTypes.GET_USER_CREDITS_ERROR, payload: { loader: false } });
      return null;
    }
  };

export const getCompanyCredits =
  (company: Id): AppThunk<Promise<Balances | null>> =>
  async (dispatch) => {
    const companyId = String(company);
    const load = (companyCreditsLoader: boolean) => ({ companyCreditsLoader, companyId });
    dispatch({ type: actionTypes.GET_COMPANY_CREDITS_REQUEST, payload: load(true) });
    try {
      const { data } = await apiClient.get<Balances>(`/secured/companies/${companyId}/credits`);
      const payload = { ...load(false), companyCredits: { ...data.data, companyId } };
      dispatch({ type: actionTypes.GET_COMPANY_CREDITS_SUCCESS, payload });
      return data;
    } catch {
      dispatch({ type: actionTypes.GET_COMPANY_CREDITS_ERROR, payload: load(false) });
      return null;
    }
  };

const setter = (type: ActionType) => (left: number) => ({ type, payload: { left } });
const deduction = (type: ActionType) => (used: number) => ({ type, payload: { used } });

export const setAICreditsLeft = setter(actionTypes.SET_AI_CREDITS_LEFT);
export const setCompanyAICreditsLeft = setter(actionTypes.SET_COMPANY_AI_CREDITS_LEFT);
export const setAISpeechCreditsLeft = setter(actionTypes.SET_AI_SPEECH_CREDITS_LEFT);
export const setCompanyAISpeechCreditsLeft = setter(actionTypes.SET_COMPANY_AI_SPEECH_CREDITS_LEFT);

export const deductAICredits = deduction(actionTypes.DEDUCT_AI_CREDITS);
export const deductCompanyAICredits = deduction(actionTypes.DEDUCT_COMPANY_AI_CREDITS);

const SETTERS = {
  userAiCredits: setAICreditsLeft,
  companyAiCredits: setCompanyAICreditsLeft,
  aiSpeechCredits: setAISpeechCreditsLeft,
  companyAiSpeechCredits: setCompanyAISpeechCreditsLeft,
};

/** Takes over the balances that another window has learnt; null says nothing about one. */
export const applyCreditsState =
  (state: Partial<CreditsState>): AppThunk<void> =>
  (dispatch) => {
    for (const [balance, set] of Object.entries(SETTERS)) {
      const left = state[balance as keyof CreditsState];
      if (left !== null && left !== undefined) dispatch(set(left));
    }
  };
