import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate } from 'react-router';
import {
  getGoogleOAuthUrl,
  googleOAuthCallback,
  googleSilentLogin,
  linkGoogleAccount,
  type SignInReply,
} from '#renderer/foundation/actions/authActions.ts';
import { listen, request } from '#renderer/foundation/bridge.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { timerBag } from '#shared/timerBag.ts';
import { refusalOf } from '../sign-in/refusalOf.ts';
import { finishGoogleLogin } from './finishGoogleLogin.ts';
import { forgetGoogleKeys, openGoogleToken, storedGoogleKeys } from './googleKeys.ts';

/** An answer that comes twice counts once. */
const DEAF_MS = 2000;

/** Google knows the address of an account that has a password: only with that are they joined. */
export interface PendingLink {
  email: string;
  googleToken: string;
}

/** One for the page: an answer of Google's is for whoever asked, not for a screen. */
const handling = { now: false, timers: timerBag() };
const stopHandling = () => {
  handling.timers.stopAll();
  handling.now = false;
};

export const useGoogleSignIn = (say: (trouble: string) => void) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const [busy, setBusy] = useState(false);
  const [pendingLink, setPendingLink] = useState<PendingLink | null>(null);

  const fail = (trouble: string) => {
    setBusy(false);
    say(trouble);
  };

  const finish = async (reply: Partial<SignInReply>) => {
    try {
      // It stays busy: the dashboard takes this screen's place, on a slow computer a moment later.
      await dispatch(finishGoogleLogin(reply, navigate));
    } catch (error) {
      console.error('[google]', error);
      fail('Failed to complete login.');
    }
  };

  /** Answers whether the user is in, without Google's page. */
  const enterSilently = async (stored: string): Promise<boolean> => {
    try {
      const { status, data } = await dispatch(googleSilentLogin(await openGoogleToken(stored)));
      if (status !== 200) return false;
      await finish(data.data);
      return true;
    } catch {
      forgetGoogleKeys();
      return false;
    }
  };

  const start = async ({ forceNew = false } = {}) => {
    setBusy(true);
    if (forceNew) forgetGoogleKeys();
    const { token, email } = storedGoogleKeys();
    if (!token !== !email) forgetGoogleKeys();
    try {
      if (token && (await enterSilently(token))) return;
      const { authUrl } = (await dispatch(getGoogleOAuthUrl())).data.data;
      if (!authUrl) throw new Error('The server names no page to sign in');
      // From here on Google's window decides: it answers, or it is closed.
      await request('openGoogleLogin', authUrl);
    } catch (error) {
      console.error('[google]', error);
      fail('Failed to open Google login window.');
    }
  };

  const exchange = async (code: string) => {
    setBusy(true);
    try {
      const { data } = (await dispatch(googleOAuthCallback(code))).data;
      if (!('requiresPassword' in data && data.requiresPassword)) return await finish(data as SignInReply);
      setPendingLink({ email: data.email, googleToken: data.googleToken });
      setBusy(false);
    } catch (error) {
      fail(refusalOf(error).message ?? 'Failed to process Google authentication.');
    }
  };

  const hear = useEffectEvent(async (outcome: { code?: string; error?: string }) => {
    if (handling.now) return;
    handling.now = true;
    if (outcome.code) await exchange(outcome.code);
    else fail(outcome.error || 'Google authentication failed.');
    handling.timers.after('deaf', DEAF_MS, stopHandling);
  });

  useEffect(() => {
    const ends = [
      listen('GoogleLoginOutcome', (outcome) => void hear(outcome)),
      listen('GoogleLoginCancelled', () => {
        stopHandling();
        setBusy(false);
      }),
    ];
    return () => {
      for (const end of ends) end();
      stopHandling();
    };
  }, []);

  /** Answers what is wrong; nothing when the accounts are joined. */
  const link = async (password: string): Promise<string | undefined> => {
    if (!pendingLink) return undefined;
    setBusy(true);
    try {
      const { email, googleToken } = pendingLink;
      const { data } = (await dispatch(linkGoogleAccount(email, password, googleToken))).data;
      setPendingLink(null);
      await finish(data);
      return undefined;
    } catch (error) {
      setBusy(false);
      return refusalOf(error).message ?? t('auth.incorrectPassword');
    }
  };

  return { busy, start, pendingLink, link, dropLink: () => setPendingLink(null) };
};

export type GoogleSignIn = ReturnType<typeof useGoogleSignIn>;
