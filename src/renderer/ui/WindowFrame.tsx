import type { ReactNode } from 'react';
import { I18nProvider } from '../foundation/translation.tsx';
import { ErrorBoundary } from './ErrorBoundary.tsx';
import { GlobalModal } from './GlobalModal.tsx';
import { GlobalSnackbar } from './GlobalSnackbar.tsx';
import { WindowTheme } from './WindowTheme.tsx';

/** What every window's application stands in: its texts, looks, one message and one dialog. */
export const WindowFrame = ({ children }: { children: ReactNode }) => (
  <I18nProvider>
    <WindowTheme>
      <ErrorBoundary>
        {children}
        <GlobalSnackbar />
        <GlobalModal />
      </ErrorBoundary>
    </WindowTheme>
  </I18nProvider>
);
