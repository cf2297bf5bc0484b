import { type BrowserWindow, dialog } from 'electron';
import type { SettingsStore } from '#main/settingsStore.ts';
import { mainText } from '#main/translate.ts';
import type { TextIn } from '#shared/translationTable.ts';

/** Tells once that the program runs on behind the X button. Answers whether the user rather quits. */
export const askCloseNotice = async (
  window: BrowserWindow,
  settings: SettingsStore,
  hasTray: boolean,
): Promise<boolean> => {
  const text = (key: TextIn<'mainProcess'>, values?: Record<string, string>) =>
    mainText(`mainProcess.${key}`, values);
  const reopenByIcon = process.platform === 'linux' ? 'closeNoticeReopenLinux' : 'closeNoticeReopenWin';
  const { response, checkboxChecked } = await dialog.showMessageBox(window, {
    type: 'info',
    title: text('windowTitleMain'),
    message: text('closeNoticeMessage'),
    detail: text(window.isMenuBarVisible() ? 'closeNoticeDetail' : 'closeNoticeDetailNoMenu', {
      file: text('menuFile'),
      reopen: text(hasTray ? reopenByIcon : 'closeNoticeReopenNoTray'),
      quit: text('menuQuit'),
      shortcut: 'Ctrl+Q',
      settings: mainText('nav.settings'),
    }),
    buttons: [text('closeNoticeKeep'), text('closeNoticeQuit')],
    defaultId: 0,
    cancelId: 0,
    checkboxLabel: text('closeNoticeRemember'),
    checkboxChecked: true,
    noLink: true,
  });
  const quits = response === 1;
  if (checkboxChecked) {
    settings.set('closeButtonQuits', quits);
    settings.set('closeNoticeHidden', true);
  }
  return quits;
};
