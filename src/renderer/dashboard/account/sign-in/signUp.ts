/** Creates an account and signs it in at once, if the service lets it. It outlives the screen that starts it. */

import { createUser, login } from '#renderer/foundation/actions/authActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import type { Translate } from '#shared/translate.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { completeLogin } from '../session/completeLogin.ts';
import type { SignUpForm } from './accountForms.ts';
import { refusalOf } from './refusalOf.ts';

const method = 'email';

/** The account is there, yet nobody is signed in: it has to be activated first, or the user signs in by hand. */
export type SignUpOutcome = 'refused' | 'signedIn' | 'activate' | 'signIn';

export const signUp =
  (form: SignUpForm, t: Translate, navigate: (path: string) => unknown): AppThunk<Promise<SignUpOutcome>> =>
  async (dispatch) => {
    const email = form.email.trim();
    const say = (key: TextKey) => dispatch(setSnackbarMessage(t(key, { email }), 'success'));
    track('signup_attempted', { method });
    try {
      await dispatch(createUser({ ...form, acceptedPrivacyPolicy: true }));
    } catch (error) {
      track('signup_failed', { method, status: Number(refusalOf(error).status ?? 0) });
      return 'refused';
    }
    track('signup_completed', { method });

    try {
      const reply = await dispatch(login({ email: form.email, password: form.password, rememberMe: false }));
      track('signup_autologin', { method });
      // A service that needs no confirmation has sent no mail either.
      const confirmed = reply.data.data.user.isActive;
      say(confirmed ? 'auth.accountCreatedTitle' : 'auth.accountCreatedCheckEmail');
      await dispatch(completeLogin(reply, { navigate, method: 'signup' }));
      return 'signedIn';
    } catch (error) {
      const { code, status } = refusalOf(error);
      // Also in place of the refusal that the client has just shown.
      const mustActivate = code === 'ACCOUNT_NOT_ACTIVATED' || status === 401;
      say(mustActivate ? 'auth.accountCreatedSuccess' : 'auth.accountCreatedCheckEmail');
      return mustActivate ? 'activate' : 'signIn';
    }
  };
