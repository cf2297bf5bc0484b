import type { BrowserWindow } from 'electron';
import { wasShortcutJustPressed } from './globalShortcut.ts';
import { Menu, type MenuItem } from './menu.ts';
import { awaitMenuChoice, fillMenuList, type MenuLine } from './page/menuList.ts';

const lineOf = ({ id, label, type, accelerator, submenu }: MenuItem): MenuLine => ({
  id,
  label,
  kind: submenu ? 'heading' : type === 'separator' ? 'separator' : 'item',
  keys: String(accelerator ?? ''),
});

const linesOf = (menu: Menu): MenuLine[] =>
  menu.items
    .filter(({ visible }) => visible !== false)
    .flatMap((item) => [lineOf(item), ...(item.submenu ? linesOf(item.submenu) : [])]);

/** A window without a frame, not shown yet, that stands where the menu is to open. */
type MenuWindow = Pick<BrowserWindow, 'getBounds' | 'setBounds' | 'show' | 'destroy'> & {
  webContents: Pick<BrowserWindow['webContents'], 'executeJavaScript'>;
  once(event: 'blur' | 'closed', listener: () => void): unknown;
};

/** The program's windows have no menu bar, so their menu opens in one piece at their corner. */
const showMenu = async (menu: Menu, list: MenuWindow): Promise<void> => {
  const { x, y } = list.getBounds();
  const run = <Answer>(action: (lines: MenuLine[]) => Answer | Promise<Answer>) =>
    list.webContents.executeJavaScript(`(${action})(${JSON.stringify(linesOf(menu))})`) as Promise<Answer>;
  const left = new Promise<string>((resolve) => {
    for (const event of ['blur', 'closed'] as const) list.once(event, () => resolve(''));
  });

  list.setBounds({ x, y, ...(await run(fillMenuList)) });
  list.show();
  const chosen = await Promise.race([run(awaitMenuChoice), left]);
  list.destroy();
  menu.find(({ id }) => id === chosen)?.click();
};

/** A key chord that one of the windows has no use for. */
export const pressMenuKey = (chord: string, openList: () => MenuWindow): void => {
  const menu = Menu.getApplicationMenu();
  if (!menu || (chord === 'Alt' && wasShortcutJustPressed())) return;
  if (chord === 'Alt' || chord === 'F10') void showMenu(menu, openList());
  else menu.find(({ accelerator }) => accelerator === chord)?.click();
};
