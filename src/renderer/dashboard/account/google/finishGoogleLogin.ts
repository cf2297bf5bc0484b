import { takeOffLaunchCheck } from '#renderer/dashboard/expansion/off-reminder/offTimes.ts';
import { getUser, type SignInReply, storeSignIn } from '#renderer/foundation/actions/authActions.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { pause } from '#shared/pause.ts';
import { completeLogin } from '../session/completeLogin.ts';
import { keepGoogleKeys } from './googleKeys.ts';

/** Before the second and the third attempt. */
const PAUSES_MS = [500, 1000];

/** The account as the server holds it now; without it the sign-in's own record has to do. */
const reload =
  (id: NonNullable<SignInReply['user']['id']>): AppThunk<Promise<SignInReply['user'] | undefined>> =>
  async (dispatch) => {
    for (const wait of [...PAUSES_MS, null]) {
      try {
        return (await dispatch(getUser(id))).data.data;
      } catch {
        if (wait) await pause(wait);
      }
    }
    return undefined;
  };

/** Every sign-in with Google ends here, whichever way it came. */
export const finishGoogleLogin =
  (reply: Partial<SignInReply>, navigate: (path: string) => unknown): AppThunk =>
  async (dispatch) => {
    const { user, accessToken, refresh_token = '' } = reply;
    if (!user) throw new Error('Invalid response structure - no user found');
    if (!user.id || !user.email) throw new Error('Invalid response structure - user is missing id or email');
    if (!accessToken) throw new Error('Invalid response structure - no accessToken');

    // The dashboard shows as soon as the store knows the user, who sees the switch there.
    takeOffLaunchCheck();
    const { googleRefreshToken, ...account } = user;
    await dispatch(storeSignIn({ user: account, accessToken, refresh_token }));
    if (googleRefreshToken) await keepGoogleKeys(googleRefreshToken, user.email);
    const { appStartupOnLaunch = user.appStartupOnLaunch } = (await dispatch(reload(user.id))) ?? {};
    const data = { user: { ...account, appStartupOnLaunch }, accessToken, refresh_token };
    await dispatch(completeLogin({ data: { data } }, { navigate, method: 'google' }));
  };
