import Box from '@mui/material/Box';
import { FullWindow } from '#renderer/ui/FullWindow.tsx';
import logo from '../../../../assets/icons/icon.svg';
import { teardownSession } from '../../foundation/rules/dashboardSession.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import AppButton from '../../ui/AppButton.tsx';

const reload = () => window.location.reload();

const forgetEverything = async () => {
  // The main process may still expand this account's snippets, from before a reload.
  await teardownSession().catch(() => undefined);
  localStorage.clear();
  sessionStorage.clear();
  reload();
};

/** The account could not be loaded. */
export const ServerErrorScreen = () => {
  const t = useTranslate();
  return (
    <FullWindow
      role="alert"
      picture={<img src={logo} alt="logo" style={{ height: '8rem', maxHeight: '10rem' }} />}
      title={
        <>
          {t('app.serverError')}
          <br />
          {t('app.tryAgainSoon')}
        </>
      }
    >
      <Box sx={{ display: 'flex', gap: 1.5, mt: 2 }}>
        <AppButton className="main-btn-secondary" onClick={() => void forgetEverything()}>
          {t('common.logout')}
        </AppButton>
        <AppButton className="main-btn-primary" onClick={reload}>
          {t('common.reload')}
        </AppButton>
      </Box>
    </FullWindow>
  );
};
