/** What the account and its company have left to spend. */
import type { Id } from '#shared/records.ts';
import type { CreditBalances } from '../account.ts';
import { actionTypes } from '../actionTypes.ts';
import { apiClient, type Wrapped } from '../apiClient.ts';
import type { AppAction } from '../slices/slice.ts';
import type { AppThunk } from '../store.ts';

type Balances = Wrapped<CreditBalances | undefined>;

/** Null: they couldn't be read. */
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

export const setAISpeechCreditsLeft = (left: number): AppAction => ({
  type: actionTypes.SET_AI_SPEECH_CREDITS_LEFT,
  payload: { left },
});

export const setCompanyAISpeechCreditsLeft = (left: number): AppAction => ({
  type: actionTypes.SET_COMPANY_AI_SPEECH_CREDITS_LEFT,
  payload: { left },
});
