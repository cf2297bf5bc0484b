/** Leads a Mac's user to the one permission without which nothing expands, and notices when it is there. */
import CheckCircleOutline from '@mui/icons-material/CheckCircleOutlined';
import Box from '@mui/material/Box';
import Link from '@mui/material/Link';
import Typography from '@mui/material/Typography';
import confetti from 'canvas-confetti';
import { type ReactNode, useEffect, useState } from 'react';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { APP_ID } from '#shared/appId.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { MacA11ySteps } from './MacA11ySteps.tsx';
import {
  clearA11yModalDeclined,
  markA11yModalDeclined,
  suppressA11yModal,
  wasMacA11yEverGranted,
} from './macA11yFlags.ts';
import { SwitchPicture } from './SwitchPicture.tsx';
import { useMacTrust } from './useMacTrust.ts';

const RESET_COMMAND = `sudo tccutil reset Accessibility ${APP_ID}`;

const Fix = ({ title, body, children }: { title: string; body: string; children: ReactNode }) => (
  <Box component="li" sx={{ mb: 3 }}>
    <Typography variant="h6" component="h3">
      {title}
    </Typography>
    <Typography sx={{ my: 1 }}>{body}</Typography>
    {children}
  </Box>
);

const AccessibilityModal = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { granted, restartRequired, read } = useMacTrust();
  const [showsFixes, setShowsFixes] = useState(false);
  const [showsSteps, setShowsSteps] = useState(false);
  const [restarting, setRestarting] = useState(false);
  const [wasGranted] = useState(wasMacA11yEverGranted);
  const ready = granted && !restartRequired;

  useEffect(() => {
    if (ready) void confetti({ particleCount: 50, zIndex: 2000, disableForReducedMotion: true });
  }, [ready]);
  useEffect(() => {
    if (granted) return;
    setShowsFixes(false);
    setShowsSteps(false);
  }, [granted]);

  const say = (key: TextKey, type: 'info' | 'warning' | 'success') =>
    void dispatch(setSnackbarMessage(t(key), type));

  /** The dialog goes first, so that what follows finds the screen free. */
  const leave = async (on: boolean) => {
    void dispatch(appActions.setMacA11yGateResolved());
    await dispatch(toggleGlobalModal({ opened: false, ...(on && { data: { start: true } }) }));
    await dispatch(appActions.toggleResourcesWatcher(on));
  };
  const leaveWithout = () => {
    markA11yModalDeclined();
    say('accessibility.forceContinueOff', 'info');
    void leave(false);
  };

  const begin = async (force = false) => {
    const wasOn = granted;
    const now = await read();
    if (now === null) {
      console.warn('[AccessibilityModal] the permission can not be read now');
      return;
    }
    if (now) {
      clearA11yModalDeclined();
      await leave(true);
    } else if (force) {
      track('accessibility_force_continue');
      suppressA11yModal();
      leaveWithout();
    } else {
      if (!wasOn) await ask('openAccessibilityMenu');
      say('accessibility.turnedOff', 'info');
    }
  };

  const restart = async () => {
    setRestarting(true);
    track('mac_hook_restart_clicked');
    if ((await ask('relaunchMacHook')) === true) return;
    setRestarting(false);
    void dispatch(appActions.setMacA11yGateResolved());
    say('triggers.macHookRestartFailed', 'warning');
  };

  const copyCommand = () =>
    navigator.clipboard.writeText(RESET_COMMAND).then(
      () => say('common.copiedToClipboard', 'success'),
      () => undefined,
    );

  const restartButton = (className: string) => (
    <AppButton className={className} disabled={restarting} onClick={() => void restart()}>
      {t('accessibility.restartApp')}
    </AppButton>
  );
  const beginButton = (text: TextKey) => (
    <AppButton className="main-btn-primary" onClick={() => void begin()}>
      {t(text)}
    </AppButton>
  );

  const frame = { closeLabel: t('common.closeEditSnippetModalAria'), onClose: leaveWithout };
  if (granted && restartRequired) {
    return (
      <DialogFrame
        {...frame}
        title={t('accessibility.restartRequiredTitle')}
        actions={restartButton('main-btn-primary')}
      >
        <Typography>{t('accessibility.restartRequiredBody')}</Typography>
      </DialogFrame>
    );
  }
  if (granted) {
    return (
      <DialogFrame
        {...frame}
        title={t('accessibility.youreAllSet')}
        actions={beginButton('accessibility.letsBegin')}
      >
        <Box sx={{ textAlign: 'center', py: 3 }}>
          <CheckCircleOutline sx={{ color: 'success.main', fontSize: '6.4rem' }} />
          <Typography sx={{ mt: 2 }}>{t('accessibility.youCanNowStart')}</Typography>
        </Box>
      </DialogFrame>
    );
  }
  if (showsFixes) {
    return (
      <DialogFrame
        {...frame}
        title={t('accessibility.settingsRequired')}
        actions={
          <>
            <AppButton className="main-btn-error" onClick={() => void begin(true)}>
              {t('accessibility.forceContinue')}
            </AppButton>
            <AppButton className="main-btn-secondary" onClick={() => setShowsFixes(false)}>
              {t('common.back')}
            </AppButton>
          </>
        }
      >
        <Box component="ol" sx={{ m: 0, pl: 3 }}>
          <Fix title={t('accessibility.fixResetTitle')} body={t('accessibility.fixResetBody')}>
            <Box
              sx={{
                display: 'flex',
                alignItems: 'center',
                gap: 2,
                p: 1.5,
                border: 1,
                borderColor: 'divider',
                borderRadius: 1,
              }}
            >
              <Box component="code" sx={{ flex: 1, overflowWrap: 'anywhere' }}>
                {RESET_COMMAND}
              </Box>
              <AppButton className="main-btn-secondary" onClick={() => void copyCommand()}>
                {t('common.copy')}
              </AppButton>
            </Box>
          </Fix>
          <Fix title={t('accessibility.fixStuckTitle')} body={t('accessibility.fixStuckBody')}>
            {restartButton('main-btn-secondary')}
          </Fix>
        </Box>
      </DialogFrame>
    );
  }
  return (
    <DialogFrame
      {...frame}
      title={t('accessibility.settingsRequired')}
      lead={t(wasGranted ? 'accessibility.leadRevoked' : 'accessibility.lead')}
      actions={
        <>
          <AppButton className="main-btn-secondary" onClick={() => setShowsFixes(true)}>
            {t('accessibility.notWorking')}
          </AppButton>
          {beginButton('accessibility.openSettings')}
        </>
      }
    >
      <SwitchPicture label={t('accessibility.gateStep2')} />
      <Link
        component="button"
        type="button"
        aria-expanded={showsSteps}
        onClick={() => setShowsSteps((shown) => !shown)}
      >
        {t(showsSteps ? 'accessibility.hideSteps' : 'accessibility.showSteps')}
      </Link>
      {showsSteps && <MacA11ySteps t={t} onOpenSettings={() => void begin()} />}
      <Typography variant="caption" component="p" color="textSecondary" sx={{ mt: 3 }}>
        {t('accessibility.privacyShort')}
      </Typography>
    </DialogFrame>
  );
};

export default AccessibilityModal;
