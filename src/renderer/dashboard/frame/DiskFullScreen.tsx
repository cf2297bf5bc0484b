import StorageOutlined from '@mui/icons-material/StorageOutlined';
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

/** In place of everything else: without its session the program would greet its user like a stranger. */
const DiskFullScreen = () => (
  <I18nProvider>
    <WindowTheme>
      <Message />
    </WindowTheme>
  </I18nProvider>
);

export default DiskFullScreen;
