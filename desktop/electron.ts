/** What `import … from 'electron'` answers where Electron's own binary is missing. */
import './sparingMemory.ts';

export { app } from './app.ts';
export { BrowserWindow } from './browserWindow.ts';
export { ClipboardItem, clipboard } from './clipboard.ts';
export { dialog } from './dialog.ts';
export { globalShortcut } from './globalShortcut.ts';
export { ipcMain } from './ipcMain.ts';
export { Menu } from './menu.ts';
export { nativeImage } from './nativeImage.ts';
export { nativeTheme } from './nativeTheme.ts';
export { Notification } from './notification.ts';
export { powerMonitor } from './powerMonitor.ts';
export { safeStorage } from './safeStorage.ts';
export { screen } from './screen.ts';
export { shell } from './shell.ts';
export { systemPreferences } from './systemPreferences.ts';
export { Tray } from './tray.ts';
