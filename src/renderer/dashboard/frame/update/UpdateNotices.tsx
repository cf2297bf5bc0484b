import SystemUpdateAlt from '@mui/icons-material/SystemUpdateAlt';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { NoticeStrip } from '#renderer/ui/NoticeStrip.tsx';
import { useDownloadedUpdate } from './useDownloadedUpdate.ts';

const InstallButton = () => {
  const t = useTranslate();
  const { installing, install } = useDownloadedUpdate();
  return (
    <AppButton className="main-btn-primary" busy={installing} onClick={() => void install()}>
      {t(installing ? 'header.installing' : 'header.restartAndInstall')}
    </AppButton>
  );
};

export const UpdateBanner = () => {
  const t = useTranslate();
  const update = useDownloadedUpdate();
  if (!update.version || update.postponed) return null;
  return (
    <NoticeStrip
      icon={<SystemUpdateAlt />}
      title={t('updateBanner.title', { version: update.version })}
      actions={
        <>
          <AppButton
            className="main-btn-secondary"
            disabled={update.installing}
            onClick={update.remindTomorrow}
          >
            {t('updateBanner.remindTomorrow')}
          </AppButton>
          <InstallButton />
        </>
      }
    >
      {t('updateBanner.subtitle')}
    </NoticeStrip>
  );
};

/** In the header, for whoever has put the banner off and changes their mind. */
export const PostponedUpdate = () => {
  const { version, postponed } = useDownloadedUpdate();
  return version && postponed ? <InstallButton /> : null;
};
