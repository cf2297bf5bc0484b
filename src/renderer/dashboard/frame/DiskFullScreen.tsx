import StorageOutlined from '@mui/icons-material/StorageOutlined';
import { useEffect } from 'react';
import { settingsActions } from '#renderer/foundation/actions/settingsActions.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { FullWindow } from '#renderer/ui/FullWindow.tsx';
import { WindowTheme } from '#renderer/ui/WindowTheme.tsx';
import { I18nProvider, useTranslate } from '../../foundation/translation.tsx';

const Message = () => {
  const t = useTranslate();
  return (
    <FullWindow
      role="alert"
      picture={<StorageOutlined sx={{ fontSize: 64, color: 'text.secondary' }} />}
      title={t('app.diskFull')}
    >
      <p>{t('app.diskFullHint')}</p>
      <p>{t('app.waitingForServerHint')}</p>
    </FullWindow>
  );
};

/** It went with the session; the main process knows the account as of the last run. */
const useLanguageOfAccount = () => {
  const dispatch = useAppDispatch();
  useEffect(() => {
    void ask('syncSessionProfile').then((profile) => {
      if (profile?.language) dispatch(settingsActions.setLocale(profile.language));
    });
  }, [dispatch]);
};

/** In place of everything else: without its session the program would greet its user like a stranger. */
const DiskFullScreen = () => {
  useLanguageOfAccount();
  return (
    <I18nProvider>
      <WindowTheme>
        <Message />
      </WindowTheme>
    </I18nProvider>
  );
};

export default DiskFullScreen;
