import { BrowserWindow } from './browserWindow.ts';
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

/** The program's windows have no menu bar, so their menu opens in one piece at their corner. */
const showMenu = async (menu: Menu, parent: BrowserWindow): Promise<void> => {
  const { x, y } = parent.getBounds();
  const list = new BrowserWindow({ show: false, frame: false, skipTaskbar: true, parent: parent as never });
  const run = <Answer>(action: (lines: MenuLine[]) => Answer | Promise<Answer>) =>
    list.webContents.executeJavaScript(`(${action})(${JSON.stringify(linesOf(menu))})`) as Promise<Answer>;
  const left = new Promise<string>((resolve) => {
    for (const event of ['blur', 'closed']) list.once(event, () => resolve(''));
  });

  list.setBounds({ x, y, ...(await run(fillMenuList)) });
  list.show();
  const chosen = await Promise.race([run(awaitMenuChoice), left]);
  list.destroy();
  menu.find(({ id }) => id === chosen)?.click();
};

/** A key chord that one of the windows has no use for. */
export const pressMenuKey = (chord: string, window: BrowserWindow): void => {
  const menu = Menu.getApplicationMenu();
  if (!menu) return;
  if (chord === 'Alt' || chord === 'F10') void showMenu(menu, window);
  else menu.find(({ accelerator }) => accelerator === chord)?.click();
};
