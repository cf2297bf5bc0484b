import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import confetti from 'canvas-confetti';
import { useEffect, useRef, useState } from 'react';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask, windowBridge } from '#renderer/foundation/bridge.ts';
import type { Severity } from '#renderer/foundation/slices/snackbarReducer.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useClickTelemetry } from '#renderer/foundation/telemetry/clickTelemetry.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import type { TextIn, TextKey } from '#shared/translationTable.ts';
import { clearLinuxHotkeyUnsupportedFlags } from '../triggers/hotkeyHazards.ts';
import {
  afterSetup,
  afterStatus,
  type InputSetupState,
  instructionKey,
  newInputSetup,
  phaseOf,
  suppressInputSetup,
  viewOf,
} from './inputSetupState.ts';
import { useInputAccess } from './useInputAccess.ts';

const STATUS_MS = 1000;
const CLOSE_AFTER_MS = 2500;

/** Texts mark what stands in a file or a terminal with backticks. */
const withCode = (text: string) =>
  text.split('`').map((part, at) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text keep their places
    at % 2 ? <code key={at}>{part}</code> : part,
  );

/** What the user hears after a run of the setup. */
const outcomeOf = (state: InputSetupState): [key: TextIn<'linuxInput'>, severity: Severity] | null => {
  if (state.declined) return ['declinedToast', 'warning'];
  if (state.failure === 'notAuthorized') return ['notAuthorized', 'warning'];
  if (state.failure === 'script') return ['setupFailedAfterAuth', 'warning'];
  if (state.manualFallback) return ['runManually', 'info'];
  return state.initiallyOk ? ['ranRelogin', 'success'] : null;
};

/** Explains the one permission that a Wayland session needs, asks for it, and notices when it is there. */
const LinuxInputSetupModal = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const data = useShared((state) => state.modalReducer.data) as { manual?: boolean } | undefined;
  const content = useRef<HTMLDivElement>(null);
  const [state, setState] = useState(newInputSetup);
  const [busy, setBusy] = useState(false);
  const { ok, initiallyOk, command, noAgent, failureCode, declined, nixos, inputState } = state;
  const view = viewOf(state);

  useInputAccess(STATUS_MS, (status) => {
    if (status) setState((before) => afterStatus(before, status));
  });
  useClickTelemetry({
    enabled: true,
    getRoot: () => content.current,
    event: 'linux_input_setup_click',
    props: { phase: ok ? 'ok' : phaseOf(state), failureCode, noAgent },
  });

  useEffect(() => {
    if (!ok) return;
    clearLinuxHotkeyUnsupportedFlags();
    dispatch(setSnackbarMessage(null));
  }, [ok, dispatch]);

  useEffect(() => {
    if (!ok || initiallyOk) return undefined;
    void confetti({ particleCount: 50, zIndex: 2000, disableForReducedMotion: true });
    const timer = setTimeout(() => void dispatch(toggleGlobalModal({ opened: false })), CLOSE_AFTER_MS);
    return () => clearTimeout(timer);
  }, [ok, initiallyOk, dispatch]);

  const close = () => {
    if (!ok) dispatch(setSnackbarMessage(t('linuxInput.declinedWhatHappens'), 'warning'));
    void dispatch(toggleGlobalModal({ opened: false }));
  };

  const runSetup = async () => {
    setBusy(true);
    const result = await ask('openInputSetup');
    setBusy(false);
    track('linux_input_setup_result', {
      ok: result?.ok,
      declined: result?.declined,
      code: result?.code ?? null,
      stderr: result?.stderr ?? null,
      unreadable: result?.unreadable,
      appimage: result?.appimage,
      noAgent,
      state: inputState,
      manual: data?.manual,
      rerun: initiallyOk === true,
      platform: windowBridge()?.platform ?? 'unknown',
    });
    setState((before) => afterSetup(before, result));
    const outcome = outcomeOf(afterSetup(state, result));
    if (!outcome) return;
    const [key, severity] = outcome;
    dispatch(setSnackbarMessage(t(`linuxInput.${key}`, { code: String(result?.code) }), severity));
  };

  const copyCommand = async () => {
    const answer = await ask('writeClipboardText', command);
    if (answer && answer.ok !== false) dispatch(setSnackbarMessage(t('linuxInput.copied'), 'success'));
  };

  const goOnWithout = () => {
    track('linux_input_force_continue', { phase: phaseOf(state) });
    suppressInputSetup();
    close();
  };

  const grantButton = (text: TextKey) => (
    <AppButton className="main-btn-primary" busy={busy} onClick={() => void runSetup()}>
      {t(text)}
    </AppButton>
  );

  const frames = {
    granted: {
      title: t('linuxInput.alreadyGrantedTitle'),
      children: <Typography>{t('linuxInput.alreadyGrantedBody')}</Typography>,
      actions: (
        <>
          <AppButton className="main-btn-secondary" onClick={close}>
            {t('common.close')}
          </AppButton>
          {grantButton('linuxInput.rerunSetup')}
        </>
      ),
    },
    allSet: {
      title: t('linuxInput.allSet'),
      children: <Typography>{t('linuxInput.allSetBody')}</Typography>,
      actions: (
        <AppButton className="main-btn-primary" onClick={close}>
          {t('accessibility.letsBegin')}
        </AppButton>
      ),
    },
    setup: {
      title: t('linuxInput.title'),
      children: (
        <>
          <Typography>{t(declined ? 'linuxInput.declinedWhatHappens' : 'linuxInput.whyNeeded')}</Typography>
          <Typography sx={{ mt: 2, fontWeight: 700 }} role="status">
            {t(instructionKey(state), { code: String(failureCode) })}
          </Typography>
          {nixos && !declined && (
            <Typography sx={{ mt: 2 }}>{withCode(t('linuxInput.nixosNote'))}</Typography>
          )}
          {command && (
            <Box
              component="pre"
              tabIndex={0}
              sx={{
                m: 0,
                mt: 2,
                p: 1.5,
                border: 1,
                borderColor: 'divider',
                borderRadius: 1,
                fontSize: '1.2rem',
                maxHeight: 160,
                overflow: 'auto',
                whiteSpace: 'pre-wrap',
                overflowWrap: 'anywhere',
              }}
            >
              {command}
            </Box>
          )}
        </>
      ),
      actions: (
        <>
          <AppButton className="main-btn-error" onClick={goOnWithout}>
            {t('accessibility.forceContinue')}
          </AppButton>
          {command && (
            <AppButton className="main-btn-secondary" onClick={() => void copyCommand()}>
              {t('linuxInput.copyCommand')}
            </AppButton>
          )}
          {grantButton('linuxInput.grantAccess')}
        </>
      ),
    },
  };

  return (
    <div ref={content}>
      <DialogFrame {...frames[view]} closeLabel={t('common.closeEditSnippetModalAria')} onClose={close} />
    </div>
  );
};

export default LinuxInputSetupModal;
