import { release } from 'node:os';
import { displayServer } from '#main/displayServer.ts';
import type { RequestHandlers } from '#main/handlers.ts';
import { notify } from '#main/pages.ts';
import { winLog } from '#main/shell/winLog.ts';

export const systemRequests = {
  readOsRelease: () => release() || 'unknown',
  detectDisplayServer: () => displayServer(),
  mirrorPageLog(line) {
    if (/^\[(replWin|pickerWin)\]/.test(String(line))) winLog(line);
    notify('MainWindow', 'pageLogMirror', line);
  },
} satisfies Partial<RequestHandlers>;
