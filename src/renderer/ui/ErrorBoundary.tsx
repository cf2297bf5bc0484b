import { Component, type ErrorInfo, type ReactNode } from 'react';
import { reloadToRoot } from '#renderer/foundation/reloadToRoot.ts';
import { staticT } from '#shared/translate.ts';
import AppButton from './AppButton.tsx';
import { FullWindow } from './FullWindow.tsx';

interface State {
  error: unknown;
}

/** A screen that can't be drawn gives way to the way on. Its texts are English: others may be the cause. */
export class ErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = { error: null };

  static getDerivedStateFromError(error: unknown): State {
    return { error: error ?? new Error('Unknown') };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error('[ErrorBoundary] Screen failed to render:', error, componentStack ?? '');
  }

  private readonly reload = () => {
    this.setState({ error: null });
    reloadToRoot();
  };

  override render() {
    if (!this.state.error) return this.props.children;
    return (
      <FullWindow role="alert" title={staticT('en', 'errorBoundary.title')}>
        <p>{staticT('en', 'errorBoundary.message')}</p>
        <AppButton className="main-btn-primary" onClick={this.reload}>
          {staticT('en', 'errorBoundary.reloadPage')}
        </AppButton>
      </FullWindow>
    );
  }
}
