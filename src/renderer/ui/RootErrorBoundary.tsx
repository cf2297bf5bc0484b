import { Component, type CSSProperties, type ReactNode } from 'react';
import { reloadToRoot } from '#renderer/foundation/reloadToRoot.ts';
import { textOr } from '#renderer/foundation/translation.tsx';

/** Where everything else has failed, the texts may be missing too. */
const safeText = (key: string, fallback: string): string => {
  try {
    return textOr(key, fallback);
  } catch {
    return fallback;
  }
};

const screen: CSSProperties = {
  display: 'grid',
  placeContent: 'center',
  justifyItems: 'center',
  gap: 16,
  height: '100vh',
  padding: 24,
  boxSizing: 'border-box',
  textAlign: 'center',
  font: '16px/1.5 system-ui, sans-serif',
  color: '#fff',
  background: '#1c1e22',
};
const button: CSSProperties = {
  padding: '10px 28px',
  border: 0,
  borderRadius: 999,
  font: 'inherit',
  fontWeight: 600,
  color: '#10222b',
  background: '#30a9d6',
  cursor: 'pointer',
};

/** The last net: a page that can't be drawn shows why it is empty, and a way on. */
export class RootErrorBoundary extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown) {
    console.error('[RootErrorBoundary] App tree failed to render:', error);
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return (
      <main style={screen} role="alert">
        <h1 style={{ margin: 0, fontSize: 24 }}>{safeText('header.crashTitle', 'Something went wrong')}</h1>
        <p style={{ margin: 0, maxWidth: 420 }}>
          {safeText(
            'header.crashBody',
            'The app failed to start. Please reload. If this keeps happening, restart Tandrivel Raradi.',
          )}
        </p>
        <button type="button" style={button} onClick={() => reloadToRoot()}>
          {safeText('header.crashReload', 'Reload')}
        </button>
      </main>
    );
  }
}
