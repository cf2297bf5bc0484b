import CloudOffOutlined from '@mui/icons-material/CloudOffOutlined';
import type { ReactNode } from 'react';
import { useTranslate } from '../foundation/translation.tsx';
import AppButton from './AppButton.tsx';
import { EmptyState } from './EmptyState.tsx';
import { useServerReturn } from './useServerReturn.ts';

interface Props {
  title?: string;
  children?: ReactNode;
  onRetry?(): void;
}

/** What a screen shows when it could not load what it lists. It tries again by itself once the server answers. */
export const ErrorState = ({ title, children, onRetry }: Props) => {
  const t = useTranslate();
  useServerReturn(onRetry);
  return (
    <EmptyState
      role="alert"
      icon={<CloudOffOutlined />}
      title={title ?? t('common.anErrorOccurred')}
      action={
        onRetry && (
          <AppButton className="main-btn-primary" onClick={onRetry}>
            {t('common.reload')}
          </AppButton>
        )
      }
    >
      {children}
    </EmptyState>
  );
};
