import type { WebContents } from 'electron';
import { liveWindow } from '#main/shell/windows/windowSlots.ts';
import { closeTelemetry, openTelemetry } from './telemetryRelay.ts';

const watched = new WeakSet<WebContents>();

/** A page that reloads or dies hears nothing until it says again that it listens. */
const watch = (page: WebContents) => {
  if (watched.has(page)) return;
  watched.add(page);
  page.on('did-navigate', closeTelemetry);
  page.on('render-process-gone', closeTelemetry);
  page.on('destroyed', closeTelemetry);
};

export const markTelemetryReady = (): void => {
  const page = liveWindow('MainWindow')?.webContents;
  if (!page) return;
  watch(page);
  openTelemetry({ isLoading: () => page.isLoading() });
};
