import { Suspense, useEffect } from 'react';
import { Outlet } from 'react-router';
import { useSpeechCreditAutoSwitch } from '#renderer/credits/speechCreditSwitch.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { ErrorBoundary } from '#renderer/ui/ErrorBoundary.tsx';
import { ExpansionControl } from '../expansion/switch/expansionControl.ts';
import { healStarterPrefixesIfNeeded } from '../library/list/healStarterPrefixes.ts';
import { around } from './around.ts';
import { LiveEvents } from './events/liveEvents.ts';
import { isSignedIn } from './PrivateRoute.tsx';
import { PreviewWindow } from './previewWindow.ts';
import { DownloadedUpdate } from './update/useDownloadedUpdate.ts';

const Running = () => {
  const dispatch = useAppDispatch();
  useEffect(() => dispatch(healStarterPrefixesIfNeeded()), [dispatch]);
  useSpeechCreditAutoSwitch();
  return (
    <LiveEvents>
      <ExpansionControl>
        <DownloadedUpdate>
          <PreviewWindow>
            {/* Snippets expand on, also when a screen can't be drawn. */}
            <ErrorBoundary>
              <Outlet />
            </ErrorBoundary>
            {around.dialogs.map((Dialog, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a fixed table
              <Suspense key={at} fallback={null}>
                <Dialog />
              </Suspense>
            ))}
          </PreviewWindow>
        </DownloadedUpdate>
      </ExpansionControl>
    </LiveEvents>
  );
};

/** What must go on for a signed-in user, whatever screen is open below it. */
export const WhileSignedIn = () => (isSignedIn() ? <Running /> : <Outlet />);
