import type { Id } from '#shared/records.ts';
import type { UserAccount } from '../account.ts';
import type { Reply, Wrapped } from '../apiClient.ts';
import { eachOnce } from './eachOnce.ts';
import { slice } from './slice.ts';

/** Somebody whom the user has invited. */
export interface Referral {
  id?: Id;
  friendEmail: string;
  status: string;
  promoCode?: string;
}

export interface UsersState {
  user: UserAccount | undefined;
  userLoader: boolean;
  userPropertyLoader: boolean;
  tokens: Record<string, unknown>;
  refreshTokenLoader: boolean;
  deleteUserLoader: boolean;
  logout?: boolean;
  referrals: Referral[];
  referralsLoader: boolean;
  /** Each increase asks the header to open its event stream again. */
  sseConnect: number;
}

const initial: UsersState = {
  user: {},
  userLoader: true,
  userPropertyLoader: false,
  tokens: {},
  refreshTokenLoader: false,
  deleteUserLoader: false,
  referrals: [],
  referralsLoader: false,
  sseConnect: 0,
};

/** A saved property comes back with the whole account; any other field needs a new load of it. */
const TAKEN_OVER = [
  'resourcesTutorial',
  'tutorialDone',
  'triggersState',
  'telemetryConsent',
  'reviewPromptStatus',
  'firstExpansionHintDismissed',
] as const satisfies (keyof UserAccount)[];

const signedOut = ({ logout: _, ...state }: UsersState): UsersState => ({ ...state, user: undefined });

export const usersReducer = slice(initial, {
  LOGIN_SUCCESS: (state, { user }: { user: UserAccount }) => ({ ...state, user }),
  CREATE_USER: (state, body: object) => ({ ...state, ...body }),
  FORGOT_PASSWORD_SUCCESS: (state, body: object) => ({ ...state, ...body }),

  LOGOUT_REQUEST: (state) => ({ ...signedOut(state), logout: true }),
  LOGOUT_SUCCESS: signedOut,
  LOGOUT_ERROR: signedOut,

  GET_USER_REQUEST: (state, { loading }: { loading: boolean }) => ({ ...state, userLoader: loading }),
  GET_USER_SUCCESS: (state, body: Wrapped<UserAccount>) => ({ ...state, user: body.data, userLoader: false }),
  GET_USER_ERROR: (state, { loading }: { loading: boolean }) => ({ ...state, userLoader: loading }),

  UPDATE_USER_PROP_REQUEST: (state, { userPropertyLoader }: UsersState) => ({ ...state, userPropertyLoader }),
  UPDATE_USER_PROP_SUCCESS: (state, reply: Reply<Wrapped<UserAccount>>) => {
    const saved = reply.data?.data ?? {};
    const changes = TAKEN_OVER.filter((field) => field in saved).map((field) => [field, saved[field]]);
    return {
      ...state,
      // An answer that comes after the sign-out brings nobody back.
      user: state.user && { ...state.user, ...Object.fromEntries(changes) },
      userPropertyLoader: false,
    };
  },
  UPDATE_USER_PROP_ERROR: (state, { userPropertyLoader }: UsersState) => ({ ...state, userPropertyLoader }),

  // The account goes to the main process with each change, and would else bring the old value back.
  SET_WHISPER_ENABLED_STATUS: (state, whisperEnabled: boolean) =>
    state.user?.id
      ? { ...state, user: { ...state.user, appSettings: { ...state.user.appSettings, whisperEnabled } } }
      : state,

  REFRESH_USER_TOKENS_REQUEST: (state, { loading }: { loading: boolean }) => ({
    ...state,
    refreshTokenLoader: loading,
  }),
  REFRESH_USER_TOKENS_SUCCESS: (state, tokens: Record<string, unknown>) => ({
    ...state,
    refreshTokenLoader: false,
    tokens,
  }),
  REFRESH_USER_TOKENS_ERROR: (state) => ({ ...state, refreshTokenLoader: false }),

  DELETE_OWN_USER_REQUEST: (state, { deleteUserLoader }: UsersState) => ({ ...state, deleteUserLoader }),
  DELETE_OWN_USER_SUCCESS: (state) => ({ ...state, deleteUserLoader: false }),
  DELETE_OWN_USER_ERROR: (state) => ({ ...state, deleteUserLoader: false }),

  RESET_REFERRALS: (state) => ({ ...state, referrals: [], referralsLoader: false }),
  GET_REFERRALS_REQUEST: (state, { loading }: { loading: boolean }) => ({
    ...state,
    referralsLoader: loading,
  }),
  GET_REFERRALS_SUCCESS: (state, reply: Reply<Wrapped<Referral[]>>) => ({
    ...state,
    referrals: eachOnce([...state.referrals, ...(reply.data?.data ?? [])], ({ id }) => id),
    referralsLoader: false,
  }),
  GET_REFERRALS_ERROR: (state) => ({ ...state, referralsLoader: false }),

  PING_SSE_CONNECT: (state) => ({ ...state, sseConnect: state.sseConnect + 1 }),
});
