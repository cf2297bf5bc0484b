/** What a system asks for before anything can expand, in the place of the welcome. Nobody has to stay here. */
import KeyboardOutlined from '@mui/icons-material/KeyboardOutlined';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { type ReactNode, useCallback, useEffect, useEffectEvent } from 'react';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { openMacA11ySettings, openWaylandInputSetup } from './askForAccess.ts';
import { QuietButton } from './LessonFrame.tsx';
import { MacA11yGate } from './MacA11yGate.tsx';

interface FrameProps {
  children: ReactNode;
  /** The access was given: nothing is left to do. */
  done?: boolean;
  skip: string;
  onSkip(): void;
  action: string;
  onAct(): void;
}

/** The gate stays long enough to read that it worked. */
const DONE_MS = 1500;

const GateFrame = ({ children, done = false, skip, onSkip, action, onAct }: FrameProps) => (
  <>
    <Box sx={{ flex: 1, minHeight: 0, overflow: 'auto', display: 'flex', flexDirection: 'column', px: 3 }}>
      <Box sx={{ my: 'auto' }}>{children}</Box>
    </Box>
    <Box
      component="footer"
      sx={{
        display: 'flex',
        flexWrap: 'wrap',
        alignItems: 'center',
        justifyContent: 'flex-end',
        flexShrink: 0,
        columnGap: 2.5,
        rowGap: 1,
        minHeight: 72,
        px: 3,
        py: 1,
      }}
    >
      {!done && (
        <>
          <QuietButton onClick={onSkip}>{skip}</QuietButton>
          <AppButton className="main-btn-primary" autoFocus onClick={onAct}>
            {action}
          </AppButton>
        </>
      )}
    </Box>
  </>
);

interface GateProps {
  onSkip(): void;
}

export const WaylandGate = ({ onSkip }: GateProps) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  return (
    <GateFrame
      skip={t('tutorialModal.buttons.skipThisStep')}
      onSkip={onSkip}
      action={t('linuxInput.grantAccess')}
      onAct={() => dispatch(openWaylandInputSetup())}
    >
      <Box sx={{ maxWidth: 560, mx: 'auto' }}>
        <KeyboardOutlined aria-hidden sx={{ color: 'primary.main', fontSize: '5.2rem' }} />
        <Typography id="tutorial-title" variant="h5" component="h2" sx={{ mt: 1 }}>
          {t('linuxInput.title')}
        </Typography>
        <Typography component="p" color="textSecondary" sx={{ mt: 1.5, mb: 0, textWrap: 'pretty' }}>
          {t('linuxInput.whyNeeded')}
        </Typography>
      </Box>
    </GateFrame>
  );
};

export const MacGate = ({ onSkip }: GateProps) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const granted = useShared((state) => state.generalReducer.macAccessibilityGranted === true);
  const note = useCallback(
    (on: boolean) => void dispatch(appActions.setMacAccessibilityGranted(on)),
    [dispatch],
  );
  const grantedNow = useCallback(() => note(true), [note]);
  const revoked = useCallback(() => note(false), [note]);
  const goOn = useEffectEvent(onSkip);
  useEffect(() => {
    if (!granted) return;
    const timer = setTimeout(goOn, DONE_MS);
    return () => clearTimeout(timer);
  }, [granted]);
  return (
    <GateFrame
      done={granted}
      skip={t('accessibility.forceContinue')}
      onSkip={onSkip}
      action={t('accessibility.openSettings')}
      onAct={openMacA11ySettings}
    >
      <MacA11yGate
        t={t}
        granted={granted}
        onGranted={grantedNow}
        onRevoked={revoked}
        onOpenSettings={openMacA11ySettings}
      />
    </GateFrame>
  );
};
