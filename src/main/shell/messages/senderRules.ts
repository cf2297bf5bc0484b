/** Who may say what: a page speaks for its own window only. */
import type { Sender } from '#main/handlers.ts';
import type { RequestName, SendName } from '#shared/messages.ts';

export const isTestRequest = (name: string) => /^test[A-Z]/.test(name);

export const maySend = (
  name: RequestName | SendName,
  payload: unknown,
  { window }: Sender,
  testMode: boolean,
): boolean => {
  if (isTestRequest(name)) return testMode && window === 'MainWindow';
  if (name === 'markTelemetryReady') return window === 'MainWindow';
  // The tutorial's form of the message names a lesson, which only the dictation page can know.
  if (name === 'pasteDictationTranscript' && typeof payload !== 'string')
    return window === 'WhisperOverlayWindow';
  return true;
};
