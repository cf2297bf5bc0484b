import WarningAmber from '@mui/icons-material/WarningAmber';
import Alert from '@mui/material/Alert';
import { useEffect, useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask, listen, windowBridge } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useShared, useWindowStore } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { useCardTurn } from '#renderer/ui/turns.ts';
import type { Translate } from '#shared/translate.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { openAccessibilityModal } from './openAccessibilityModal.ts';

interface Props {
  /** Null: it can't be told, and nothing shows. */
  granted: boolean | null;
  restartRequired: boolean;
  restarting: boolean;
  onOpen(): void;
  onRestart(): void;
  t: Translate;
}

const needsHelp = ({ granted, restartRequired }: Pick<Props, 'granted' | 'restartRequired'>) =>
  granted === false || (granted === true && restartRequired);

/** One line, with the one thing that helps. */
export const MacA11yBanner = ({ granted, restartRequired, restarting, onOpen, onRestart, t }: Props) => {
  if (granted === null || !needsHelp({ granted, restartRequired })) return null;
  const [text, label, onClick]: [TextKey, TextKey, () => void] = granted
    ? ['triggers.macHookRestartNotice', 'accessibility.restartApp', onRestart]
    : ['accessibility.bannerOff', 'accessibility.bannerCta', onOpen];
  return (
    <Alert
      severity="warning"
      icon={<WarningAmber />}
      sx={{ mb: 3, alignItems: 'center', '& .MuiAlert-action': { pt: 0 } }}
      action={
        <AppButton className="main-btn-secondary" disabled={granted && restarting} onClick={onClick}>
          {t(label)}
        </AppButton>
      }
    >
      {t(text)}
    </Alert>
  );
};

const Notice = () => {
  const t = useTranslate();
  const store = useWindowStore();
  const dispatch = useAppDispatch();
  const granted = useShared((state) => state.generalReducer.macAccessibilityGranted);
  const [restartRequired, setRestartRequired] = useState(false);
  const [restarting, setRestarting] = useState(false);

  useEffect(() => {
    void ask('queryMacHookStatus').then((status) => setRestartRequired(status?.restartRequired === true));
    return listen('MacHookRestartNotice', () => setRestartRequired(true));
  }, []);

  const restart = async () => {
    setRestarting(true);
    if ((await ask('relaunchMacHook')) === true) return;
    setRestarting(false);
    dispatch(setSnackbarMessage(t('triggers.macHookRestartFailed'), 'warning'));
  };
  if (!useCardTurn('permission', needsHelp({ granted, restartRequired }))) return null;
  return (
    <MacA11yBanner
      granted={granted}
      restartRequired={restartRequired}
      restarting={restarting}
      t={t}
      onOpen={() => openAccessibilityModal(store)}
      onRestart={() => void restart()}
    />
  );
};

/** Stands above the user's snippets as long as macOS keeps the program from the keyboard. */
export const MacA11yNotice = () => (windowBridge()?.platform === 'darwin' ? <Notice /> : null);
