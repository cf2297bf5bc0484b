import type { CreditBalances } from '../account.ts';
import { slice } from './slice.ts';

export interface CreditsSliceState {
  loader: boolean;
  credits: CreditBalances;
  /** A balance has been received; the first zero is none. */
  creditsLoaded: boolean;
  companyCreditsLoader: boolean;
  companyCredits: CreditBalances | null;
  /** The company last asked about: an answer for another one comes too late. */
  requestedCompanyId?: string;
}

type Balance = 'aiCredits' | 'aiSpeechCredits';
type Pool = 'credits' | 'companyCredits';

const noCredits: CreditBalances = { aiCredits: 0, aiSpeechCredits: 0 };

const initial: CreditsSliceState = {
  loader: false,
  credits: noCredits,
  creditsLoaded: false,
  companyCreditsLoader: false,
  companyCredits: null,
};

const asNumber = (value: unknown): number | null => {
  const isGiven = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  return isGiven && Number.isFinite(Number(value)) ? Number(value) : null;
};

const newBalance = (payload: { left?: unknown } & CreditBalances, balance: Balance): number | null =>
  asNumber(payload?.left ?? payload?.[balance]);

const setLeft =
  (pool: Pool, balance: Balance) =>
  (state: CreditsSliceState, payload: { left?: unknown }): CreditsSliceState => ({
    ...state,
    [pool]: { ...state[pool], [balance]: newBalance(payload, balance) ?? state[pool]?.[balance] ?? 0 },
  });

const deduct =
  (pool: Pool) =>
  (state: CreditsSliceState, { used }: { used?: number }): CreditsSliceState => ({
    ...state,
    [pool]: { ...state[pool], aiCredits: Math.max(0, (state[pool]?.aiCredits ?? 0) - (used ?? 0)) },
  });

const setLoader = (state: CreditsSliceState, { loader }: CreditsSliceState): CreditsSliceState => ({
  ...state,
  loader,
});

interface CompanyPayload {
  companyId: string;
  companyCreditsLoader: boolean;
  companyCredits?: CreditBalances;
}

export const creditsReducer = slice(initial, {
  SET_AI_CREDITS_LEFT: setLeft('credits', 'aiCredits'),
  SET_AI_SPEECH_CREDITS_LEFT: (state, payload: { left?: unknown }) => ({
    ...setLeft('credits', 'aiSpeechCredits')(state, payload),
    creditsLoaded: state.creditsLoaded || newBalance(payload, 'aiSpeechCredits') !== null,
  }),
  SET_COMPANY_AI_CREDITS_LEFT: setLeft('companyCredits', 'aiCredits'),
  SET_COMPANY_AI_SPEECH_CREDITS_LEFT: setLeft('companyCredits', 'aiSpeechCredits'),

  GET_USER_CREDITS_REQUEST: setLoader,
  GET_USER_CREDITS_SUCCESS: (state, { loader, credits }: CreditsSliceState) => ({
    ...state,
    loader,
    credits: credits ?? noCredits,
    creditsLoaded: true,
  }),
  GET_USER_CREDITS_ERROR: setLoader,
  DEDUCT_AI_CREDITS: deduct('credits'),
  DEDUCT_COMPANY_AI_CREDITS: deduct('companyCredits'),

  GET_COMPANY_CREDITS_REQUEST: (state, { companyId, companyCreditsLoader }: CompanyPayload) => ({
    ...state,
    companyCreditsLoader,
    requestedCompanyId: companyId,
  }),
  GET_COMPANY_CREDITS_SUCCESS: (
    state,
    { companyId, companyCreditsLoader, companyCredits }: CompanyPayload,
  ) =>
    companyId === state.requestedCompanyId
      ? { ...state, companyCreditsLoader, companyCredits: companyCredits ?? noCredits }
      : state,
  GET_COMPANY_CREDITS_ERROR: (state, { companyId, companyCreditsLoader }: CompanyPayload) =>
    companyId === state.requestedCompanyId ? { ...state, companyCreditsLoader } : state,
});
