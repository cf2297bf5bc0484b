import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask, listen } from '#renderer/foundation/bridge.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { shareHook } from '#renderer/ui/shareHook.tsx';

const REMIND_KEY = 'zqUpdateRemindAt';
const DAY_MS = 24 * 3_600_000;

const notification = () => ('Notification' in globalThis ? Notification : undefined);

const isPostponed = () => Number(authService.getLocalStorageItem(REMIND_KEY)) > Date.now();

/** A newer version that waits on this computer for the user's word. */
export const [DownloadedUpdate, useDownloadedUpdate] = shareHook(function downloadedUpdate() {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [version, setVersion] = useState('');
  const [installing, setInstalling] = useState(false);
  const [postponed, setPostponed] = useState(isPostponed);
  const announced = useRef(false);
  /** The program said that it installs. It is still here, so it didn't. */
  const promised = useRef(false);

  const announce = async (version: string) => {
    const say = () =>
      dispatch(setSnackbarMessage(t('header.updateDownloadedSnackbar', { version }), 'success'));
    const show = () =>
      new Notification(t('header.updateReady'), {
        body: t('header.updateDownloadedClickRestart', { version }),
        silent: true,
      });
    const permission = notification()?.permission;
    if (permission === 'granted') return void show();
    say();
    if (permission !== 'default') return;
    if ((await Notification.requestPermission()) === 'granted') show();
    else say();
  };

  const failed = () => {
    promised.current = false;
    setInstalling(false);
    dispatch(setSnackbarMessage(t('header.updateFailed'), 'error'));
  };

  const hear = useEffectEvent((next: string) => {
    setVersion(next);
    // The program says it again now and then: the day may be over by now.
    setPostponed(isPostponed());
    if (promised.current) failed();
    if (announced.current || !next) return;
    announced.current = true;
    announce(next).catch((error: unknown) => console.warn('[update]', error));
  });
  useEffect(() => listen('UpdateAvailableNotice', (notice) => hear(notice?.version ?? '')), []);

  const install = async () => {
    setInstalling(true);
    promised.current = (await ask('installUpdateNow')) === true;
    if (!promised.current) failed();
  };
  const remindTomorrow = () => {
    authService.setLocalStorageItem(REMIND_KEY, Date.now() + DAY_MS);
    setPostponed(true);
  };
  return { version, installing, postponed, install, remindTomorrow };
});
