import { useEffect, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { FallbackSpinner } from '#renderer/ui/FallbackSpinner.tsx';
import { FullWindow } from '#renderer/ui/FullWindow.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { WindowTheme } from '#renderer/ui/WindowTheme.tsx';

/** Usually the account is there before anybody wonders. */
const PATIENCE_MS = 3000;

/** While the account loads; when that takes long, what the window waits for. */
export const LoadingScreen = () => {
  const t = useTranslate();
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);

  if (!isLong) return <FallbackSpinner />;
  return (
    <WindowTheme>
      <FullWindow role="status" picture={<Loader padding="1rem" />} title={t('app.waitingForServer')}>
        <p>{t('app.waitingForServerHint')}</p>
        <AppButton className="main-btn-primary" onClick={() => window.location.reload()}>
          {t('onboardingGuide.retry')}
        </AppButton>
      </FullWindow>
    </WindowTheme>
  );
};
