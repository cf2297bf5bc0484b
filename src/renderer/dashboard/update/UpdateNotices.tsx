import SystemUpdateAlt from '@mui/icons-material/SystemUpdateAlt';
import { useTranslate } from '../../foundation/translation.tsx';
import AppButton from '../../ui/AppButton.tsx';
import { NoticeStrip } from '../frame/NoticeStrip.tsx';
import type { DownloadedUpdate } from './useDownloadedUpdate.ts';

const InstallButton = ({ update: { installing, install } }: { update: DownloadedUpdate }) => {
  const t = useTranslate();
  return (
    <AppButton className="main-btn-primary" busy={installing} onClick={() => void install()}>
      {t(installing ? 'header.installing' : 'header.restartAndInstall')}
    </AppButton>
  );
};

export const UpdateBanner = ({ update }: { update: DownloadedUpdate }) => {
  const t = useTranslate();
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
          <InstallButton update={update} />
        </>
      }
    >
      {t('updateBanner.subtitle')}
    </NoticeStrip>
  );
};

/** In the header, for whoever has put the banner off and changes their mind. */
export const PostponedUpdate = ({ update }: { update: DownloadedUpdate }) =>
  update.version && update.postponed ? <InstallButton update={update} /> : null;
