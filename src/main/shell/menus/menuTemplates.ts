/** The application menu's content; `appMenuBuilder.ts` installs it. */
import type { MenuItemConstructorOptions } from 'electron';

export interface MenuParts {
  text(key: string): string;
  signedIn: boolean;
  openNotices(): void;
  /** The dashboard's first screen. */
  openHome(): void;
  toggleFullScreen(): void;
  showAbout(): void;
  closeWindow(): void;
  quit(): void;
}

const separator = { type: 'separator' } as const;

const noticesItem = ({ signedIn, text, openNotices }: MenuParts): MenuItemConstructorOptions[] =>
  signedIn ? [{ label: text('menuNotices'), click: openNotices }] : [];

export const buildDarwinTemplate = (parts: MenuParts): MenuItemConstructorOptions[] => {
  const { text, toggleFullScreen, quit } = parts;
  return [
    {
      label: text('menuAppName'),
      submenu: [
        { label: text('menuAbout'), role: 'about' },
        separator,
        { label: text('menuHideApp'), accelerator: 'Command+H', role: 'hide' },
        { label: text('menuHideOthers'), accelerator: 'Command+Shift+H', role: 'hideOthers' },
        { label: text('menuShowAll'), role: 'unhide' },
        separator,
        { label: text('menuQuit'), accelerator: 'Command+Q', click: quit },
      ],
    },
    {
      label: text('menuEdit'),
      submenu: [
        { label: text('menuUndo'), accelerator: 'Command+Z', role: 'undo' },
        { label: text('menuRedo'), accelerator: 'Shift+Command+Z', role: 'redo' },
        separator,
        { label: text('menuCut'), accelerator: 'Command+X', role: 'cut' },
        { label: text('menuCopy'), accelerator: 'Command+C', role: 'copy' },
        { label: text('menuPaste'), accelerator: 'Command+V', role: 'paste' },
        { label: text('menuSelectAll'), accelerator: 'Command+A', role: 'selectAll' },
      ],
    },
    {
      label: text('menuView'),
      submenu: [
        ...noticesItem(parts),
        { label: text('menuToggleFullScreen'), accelerator: 'Ctrl+Command+F', click: toggleFullScreen },
      ],
    },
    {
      label: text('menuWindow'),
      submenu: [
        { label: text('menuMinimize'), accelerator: 'Command+M', role: 'minimize' },
        { label: text('menuClose'), accelerator: 'Command+W', role: 'close' },
        separator,
        { label: text('menuBringAllFront'), role: 'front' },
      ],
    },
  ];
};

/** Windows and Linux. "&" marks the access key. */
export const buildDefaultTemplate = (parts: MenuParts): MenuItemConstructorOptions[] => {
  const { text, openHome, toggleFullScreen, showAbout, closeWindow, quit } = parts;
  return [
    {
      label: `&${text('menuFile')}`,
      submenu: [
        { label: `&${text('menuOpen')}`, accelerator: 'Ctrl+O', click: openHome },
        { label: `&${text('menuAbout')}`, click: showAbout },
        separator,
        { label: `&${text('menuCloseWindow')}`, accelerator: 'Ctrl+W', click: closeWindow },
        separator,
        { label: `&${text('menuQuit')}`, accelerator: 'Ctrl+Q', click: quit },
      ],
    },
    {
      label: `&${text('menuView')}`,
      submenu: [
        ...noticesItem(parts),
        { label: text('menuToggleFullScreen'), accelerator: 'F11', click: toggleFullScreen },
      ],
    },
  ];
};
