import { BrowserWindow } from 'electron';
import { packagedFile } from '#main/packagedFile.ts';
import { mainText } from '#main/translate.ts';

interface Hearers {
  /** Every address that the page is about to open or has opened. True: it must not load. */
  visits(address: string): boolean;
  closed(): void;
}

export interface SignInWindow {
  /** Settles when the page has loaded. */
  load(address: string): Promise<void>;
  /** Where the page is; empty once the window is gone. */
  address(): string;
  /** Does nothing when the window is gone already. */
  close(): void;
}

export type OpenSignInWindow = (hearers: Hearers) => SignInWindow;

/** A window for a page of somebody else: it gets no bridge, and none of the program's rights. */
export const signInWindowOver =
  (parent: () => BrowserWindow | undefined): OpenSignInWindow =>
  ({ visits, closed }) => {
    const over = parent();
    const window = new BrowserWindow({
      width: 500,
      height: 700,
      title: mainText('mainProcess.windowTitleGoogleLogin'),
      icon: packagedFile('assets', 'icons', '256x256.png'),
      autoHideMenuBar: true,
      ...(over && { parent: over, modal: true }),
      webPreferences: { contextIsolation: true, sandbox: true, nodeIntegration: false, devTools: false },
    });
    const page = window.webContents;
    const stop = (event: { preventDefault(): void }, url: string) => {
      if (visits(url)) event.preventDefault();
    };
    page.on('will-redirect', stop);
    page.on('will-navigate', stop);
    page.on('did-navigate', (_event, url) => visits(url));
    page.on('did-fail-load', (_event, _code, _text, url) => visits(url));
    page.setWindowOpenHandler(() => ({ action: 'deny' }));
    window.on('closed', closed);
    return {
      load: (address) => window.loadURL(address),
      address: () => (window.isDestroyed() ? '' : page.getURL()),
      close: () => {
        if (!window.isDestroyed()) window.destroy();
      },
    };
  };
