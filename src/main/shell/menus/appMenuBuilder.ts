import { app, type BrowserWindow, dialog, Menu } from 'electron';
import { notify } from '#main/pages.ts';
import { quitUnlessUnsaved } from '#main/shell/quitting.ts';
import { clearAllTouchBars } from '#main/shell/windows/touchBars.ts';
import { resolveMenuLocale, tm } from '#main/translate.ts';
import type { SessionProfile } from '#shared/records.ts';
import { buildDarwinTemplate, buildDefaultTemplate, type MenuParts } from './menuTemplates.ts';

const showAbout = (locale: string) =>
  dialog.showMessageBox({
    type: 'info',
    title: tm(locale, 'mainProcess.aboutTitle'),
    message: tm(locale, 'mainProcess.aboutMessage', { version: app.getVersion() }),
  });

/** The program's one menu bar, in the language of the signed-in user. */
export class AppMenuBuilder {
  readonly #window: BrowserWindow;

  constructor(mainWindow: BrowserWindow) {
    this.#window = mainWindow;
  }

  /** Also installs the menu. An empty profile means that nobody is signed in. */
  buildMenu(profile: SessionProfile): Menu {
    const locale = resolveMenuLocale(profile);
    const window = this.#window;
    const parts: MenuParts = {
      text: (key) => tm(locale, `mainProcess.${key}`),
      signedIn: Object.keys(profile).length > 0,
      openNotices: () => notify('MainWindow', 'MenuRedirect', '/notices-and-acknowledgements'),
      openHome: () => notify('MainWindow', 'MenuRedirect', '/'),
      toggleFullScreen: () => window.setFullScreen(!window.isFullScreen()),
      showAbout: () => void showAbout(locale),
      closeWindow: () => window.close(),
      quit: () => {
        clearAllTouchBars();
        quitUnlessUnsaved();
      },
    };
    const build = process.platform === 'darwin' ? buildDarwinTemplate : buildDefaultTemplate;
    const menu = Menu.buildFromTemplate(build(parts));
    Menu.setApplicationMenu(menu);
    return menu;
  }
}
