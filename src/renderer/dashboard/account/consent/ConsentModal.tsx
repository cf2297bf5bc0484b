import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import Close from '@mui/icons-material/Close';
import HighlightOff from '@mui/icons-material/HighlightOff';
import InsightsOutlined from '@mui/icons-material/InsightsOutlined';
import Box from '@mui/material/Box';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import { type ReactNode, useId, useRef, useState } from 'react';
import { updateUserProperty } from '#renderer/foundation/actions/authActions.ts';
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { productTelemetry, track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { setTelemetryConsent } from '#renderer/foundation/telemetry/telemetryConsent.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';

type Decision = 'granted' | 'denied';

const quietly = (run: () => void) => {
  try {
    run();
  } catch (error) {
    console.warn('[consent]', error);
  }
};

const Row = ({ icon, children }: { icon: ReactNode; children: ReactNode }) => (
  <Box component="li" sx={{ display: 'flex', gap: 1.5, alignItems: 'flex-start' }}>
    {icon}
    <Typography variant="body2">{children}</Typography>
  </Box>
);

/** Asks once whether the program may tell how it is used. Nothing is sent before the answer. */
export const ConsentModal = ({
  open = true,
  onDecided,
}: {
  open?: boolean;
  onDecided?(d: Decision): void;
}) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const titleId = useId();
  const { id, email } = useShared((state) => state.usersReducer.user) ?? {};
  const [decided, setDecided] = useState(false);
  /** Two presses may come before the buttons are drawn anew. */
  const isDone = useRef(false);

  const decide = (decision: Decision) => {
    if (isDone.current) return;
    isDone.current = true;
    setDecided(true);
    if (decision === 'granted') {
      setTelemetryConsent(decision);
      quietly(() => {
        productTelemetry.initTelemetry(false);
        productTelemetry.setTelemetryOptOut(false);
        if (id) productTelemetry.identifyUser(id, { email });
        track('telemetry_consent_decided', { decision });
      });
    } else quietly(() => productTelemetry.setTelemetryOptOut(true));

    setTelemetryConsent(decision);
    const answer = { telemetryConsent: decision };
    dispatch({ type: actionTypes.UPDATE_USER_PROP_SUCCESS, payload: { data: { data: answer } } });
    if (id) void dispatch(updateUserProperty(id, answer));
    onDecided?.(decision);
  };

  const denyButton = t('consentModal.denyButton');
  return (
    <Dialog open={open} aria-labelledby={titleId} maxWidth="sm" fullWidth>
      <DialogTitle id={titleId} sx={{ display: 'flex', alignItems: 'center', gap: 1.5, pr: 7 }}>
        <InsightsOutlined color="primary" aria-hidden />
        {t('consentModal.title')}
      </DialogTitle>
      <IconButton
        aria-label={denyButton}
        disabled={decided}
        onClick={() => decide('denied')}
        sx={{ position: 'absolute', top: 9, right: 12 }}
      >
        <Close />
      </IconButton>
      <DialogContent sx={{ display: 'grid', gap: 2.5 }}>
        <Typography>{t('consentModal.body')}</Typography>
        <Box component="ul" sx={{ display: 'grid', gap: 1.5, m: 0, p: 0, listStyle: 'none' }}>
          <Row icon={<CheckCircleOutlined color="success" />}>{t('consentModal.includedFeatures')}</Row>
          <Row icon={<HighlightOff color="error" />}>{t('consentModal.excludedContent')}</Row>
        </Box>
        <Typography variant="body2" color="textSecondary">
          {t('consentModal.changeAnytime', { page: t('nav.settings'), setting: t('profile.telemetryOptIn') })}
        </Typography>
      </DialogContent>
      <DialogActions>
        <AppButton className="main-btn-secondary" disabled={decided} onClick={() => decide('denied')}>
          {denyButton}
        </AppButton>
        <AppButton className="main-btn-primary" disabled={decided} onClick={() => decide('granted')}>
          {t('consentModal.grantButton')}
        </AppButton>
      </DialogActions>
    </Dialog>
  );
};
