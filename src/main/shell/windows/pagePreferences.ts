import { app } from 'electron';
import { builtFile } from '#main/shell/programFolder.ts';

/** What holds for each page of ours: the bridge is its only door. */
export const pagePreferences = () => ({
  preload: builtFile('bridge', 'preload.cjs'),
  contextIsolation: true,
  sandbox: true,
  nodeIntegration: false,
  devTools: !app.isPackaged,
});
