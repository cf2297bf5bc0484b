import { release } from 'node:os';
import type { RequestHandlers } from '#main/handlers.ts';
import { notify } from '#main/pages.ts';
import { displayServer } from '#main/shell/displayServer.ts';
import { winLog } from '#main/shell/winLog.ts';

export const systemRequests = {
  readOsRelease: () => release() || 'unknown',
  detectDisplayServer: () => displayServer(),
  mirrorPageLog(line) {
    if (/^\[(replWin|pickerWin)\]/.test(String(line))) winLog(line);
    notify('MainWindow', 'pageLogMirror', line);
  },
} satisfies Partial<RequestHandlers>;
