import LockOutlined from '@mui/icons-material/LockOutlined';
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import Typography from '@mui/material/Typography';
import { useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useServerOffers } from '#renderer/dashboard/data/useServerOffers.ts';
import { login } from '#renderer/foundation/actions/authActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { tell } from '#renderer/foundation/bridge.ts';
import { isUnreachable } from '#renderer/foundation/requestPolicy.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { PasswordField } from '#renderer/ui/form/PasswordField.tsx';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useKeptFocus } from '#renderer/ui/form/useKeptFocus.ts';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import { pause } from '#shared/pause.ts';
import type { Id } from '#shared/records.ts';
import { GoogleSection } from '../google/GoogleSection.tsx';
import { useGoogleSignIn } from '../google/useGoogleSignIn.ts';
import { completeLogin } from '../session/completeLogin.ts';
import { loginForm } from './accountForms.ts';
import { ResendActivation } from './ResendActivation.tsx';
import { refusalOf } from './refusalOf.ts';
import { SignInLayout } from './SignInLayout.tsx';

/** After this the form is free again; an answer that comes later still counts. */
const PATIENCE_MS = 30_000;

const REMEMBER_KEY = 'rememberMe';
const isRemembering = () => authService.getLocalStorageItem(REMEMBER_KEY) === 'true';

/** The address of the last sign-in, unless Google's button stands for it. */
const rememberedEmail = (): string => {
  const remembered = authService.getLocalStorageItem('rememberedAccount') ?? '';
  return remembered === authService.getLocalStorageItem('google_account_email') ? '' : remembered;
};

export const LoginWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const prefill = (useLocation().state as { prefillEmail?: unknown } | null)?.prefillEmail;
  const [firstEmail] = useState(() => (typeof prefill === 'string' ? prefill : rememberedEmail()));
  const { field, submit, busy: submitting } = useFields(loginForm, { email: firstEmail, password: '' });
  const [visible, setVisible] = useState(false);
  const [remember, setRemember] = useState(isRemembering);
  /** Stays until the next answer. */
  const [trouble, setTrouble] = useState<{ text: string; refused: boolean } | null>(null);
  const [activationUserId, setActivationUserId] = useState<Id | null>(null);

  const offers = useServerOffers();
  const google = useGoogleSignIn((text) => setTrouble({ text, refused: false }));

  const form = useRef<HTMLFormElement>(null);
  useKeptFocus(form, firstEmail && (remember || typeof prefill === 'string') ? 'password' : 'email');
  useEffect(() => {
    tell('toggleResourcePreview', { state: false });
    tell('toggleQuickAccessWindow', { state: false });
  }, []);

  const answerOf = async (credentials: { email: string; password: string }) => {
    setActivationUserId(null);
    try {
      const reply = await dispatch(login({ ...credentials, rememberMe: false }));
      await dispatch(completeLogin(reply, { navigate, rememberEmail: isRemembering() }));
    } catch (error) {
      const { status = 0, code, message, userId } = refusalOf(error);
      setActivationUserId(code === 'ACCOUNT_NOT_ACTIVATED' ? (userId ?? null) : null);
      const refused = !isUnreachable(error) && status < 500;
      const reason = refused ? 'auth.incorrectPassword' : 'header.serverMaintenance';
      setTrouble({ text: message ?? t(reason), refused });
      // The window's own message would say the same.
      dispatch(setSnackbarMessage(null));
    }
  };
  const signIn = (credentials: { email: string; password: string }) =>
    Promise.race([answerOf(credentials), pause(PATIENCE_MS)]);

  return (
    <SignInLayout heading={t('auth.login')}>
      <form ref={form} noValidate onSubmit={submit(signIn)}>
        <FormField {...field('email')} type="email" label={t('auth.email')} autoComplete="email" />
        <PasswordField
          {...field('password')}
          label={t('auth.password')}
          autoComplete="current-password"
          visible={visible}
          onVisibleChange={setVisible}
        />
        <Box sx={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between' }}>
          <FormControlLabel
            label={t('auth.rememberMe')}
            control={
              <Checkbox
                checked={remember}
                onChange={(_, checked) => {
                  setRemember(checked);
                  authService.setLocalStorageItem(REMEMBER_KEY, checked);
                }}
              />
            }
          />
          {offers.mail && (
            <TextLink icon={<LockOutlined />} onClick={() => navigate('/auth/forgot-password')}>
              {t('auth.forgotPasswordQuestion')}
            </TextLink>
          )}
        </Box>
        {trouble && (
          <Alert severity="error" role="alert">
            {trouble.text}
            {trouble.refused && (
              <Typography variant="body2">
                {t('auth.dontHaveAccount')}{' '}
                <TextLink onClick={() => navigate('/auth/create-account')}>{t('auth.createOne')}</TextLink>
              </Typography>
            )}
            {activationUserId && <ResendActivation userId={activationUserId} />}
          </Alert>
        )}
        <AppButton type="submit" className="main-btn-primary" busy={submitting} disabled={google.busy}>
          {t('auth.login')}
        </AppButton>
      </form>
      {offers.google && <GoogleSection google={google} disabled={submitting} />}
      <Box sx={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between', gap: 2 }}>
        <Typography color="textSecondary">{t('auth.dontHaveAccount')}</Typography>
        <AppButton className="main-btn-secondary" onClick={() => navigate('/auth/create-account')}>
          {t('auth.createAccount')}
        </AppButton>
      </Box>
    </SignInLayout>
  );
};
