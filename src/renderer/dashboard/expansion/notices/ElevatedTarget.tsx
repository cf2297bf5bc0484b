import { useEffect, useRef, useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask, listen, tell } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { restartAsAdmin, restartOutcomeKey } from '#renderer/ui/restartAsAdmin.ts';
import { useDialogTurn } from '#renderer/ui/turns.ts';
import { readTriggerSettings, saveTriggerSettings } from '../switch/triggerSettings.ts';
import { ElevatedTargetDialog } from './ElevatedTargetDialog.tsx';
import { notifyOutside } from './expansionNotices.ts';

/** Offers a restart with more rights when the user works in a program that has them; once a session. */
export const ElevatedTarget = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const [dialog, setDialog] = useState({ open: false, background: false, busy: false });
  const wasShown = useRef(false);
  const wanted = useShared(
    (state) => readTriggerSettings(state.usersReducer.user?.triggersState).elevatedWarning,
  );

  useEffect(() => {
    if (userId) void ask('setElevatedReminderEnabled', wanted);
  }, [userId, wanted]);

  useEffect(
    () =>
      listen('ElevatedTargetNotice', ({ via, notify }) => {
        if (!wasShown.current) {
          wasShown.current = true;
          setDialog({ open: true, background: !document.hasFocus(), busy: false });
          track('elevated_target_dialog_shown', { via: via || 'typing' });
        }
        if (notify) notifyOutside(t('elevatedTarget.notification'), { bringToFront: true });
      }),
    [t],
  );

  const mayShow = useDialogTurn('elevatedTarget', dialog.open);
  const close = () => setDialog((shown) => ({ ...shown, open: false, busy: false }));

  const restart = async () => {
    setDialog((shown) => ({ ...shown, busy: true }));
    const outcome = await restartAsAdmin();
    track('elevated_target_restart_clicked', { outcome: outcome.ok ? 'approved' : outcome.reason });
    const key = restartOutcomeKey(outcome);
    if (!key) return;
    if (!outcome.ok && outcome.reason === 'declined') setDialog((shown) => ({ ...shown, busy: false }));
    else close();
    dispatch(setSnackbarMessage(t(key), 'warning'));
  };

  const turnOff = async () => {
    close();
    void ask('setElevatedReminderEnabled', false);
    track('elevated_target_dont_show');
    if (!userId) return;
    const saved = await dispatch(saveTriggerSettings(userId, { elevatedWarning: false }));
    dispatch(
      saved
        ? setSnackbarMessage(t('elevatedTarget.turnedOff'), 'success')
        : setSnackbarMessage(t('profile.autosaveFailed'), 'error'),
    );
  };

  const notNow = () => {
    close();
    tell('snoozeElevatedReminder');
  };

  return (
    <ElevatedTargetDialog
      {...dialog}
      open={mayShow}
      onRestart={() => void restart()}
      onNotNow={notNow}
      onDontShow={() => void turnOff()}
    />
  );
};
