/** The main process sends no telemetry itself: the main window's page knows the user's consent. */
import { notify } from '#main/pages.ts';
import { isTelemetryMuted } from '#main/shell/testMode.ts';
import { createMainTelemetryQueue, type TelemetryProps } from './mainTelemetryQueue.ts';

/** The page that has said it takes telemetry. */
export interface TelemetryPage {
  isLoading(): boolean;
}

const queue = createMainTelemetryQueue();
let page: TelemetryPage | null = null;

/** Sends at once, without looking whether anybody listens. */
export const sendTelemetry = (event: string, props: TelemetryProps = {}): void =>
  notify('MainWindow', 'TelemetryTrackMessage', { event, props });

/** Sends, or keeps the event until the main window's page is ready for it. */
export const emitQueuedTelemetry = (event: string, props: TelemetryProps = {}): void => {
  try {
    if (isTelemetryMuted()) return;
    if (!page || page.isLoading()) {
      queue.enqueue(event, props);
      return;
    }
    queue.flush(sendTelemetry);
    sendTelemetry(event, props);
  } catch {
    // Telemetry never breaks its caller.
  }
};

export const openTelemetry = (next: TelemetryPage): void => {
  page = next;
  queue.flush(sendTelemetry);
};

export const closeTelemetry = (): void => {
  page = null;
};
