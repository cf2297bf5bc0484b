import { EventEmitter } from 'node:events';
import type { MenuItemConstructorOptions } from 'electron';

export interface MenuItem extends Omit<MenuItemConstructorOptions, 'submenu' | 'click' | 'label'> {
  id: string;
  label: string;
  submenu?: Menu;
  click(): void;
}

let lastId = 0;

const itemFrom = (options: MenuItemConstructorOptions): MenuItem => {
  lastId += 1;
  const { submenu, click, label = '' } = options;
  const item: MenuItem = {
    ...options,
    id: String(lastId),
    // The sign before an access key is not shown.
    label: label.replace(/&(.)/g, '$1'),
    submenu: Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : (submenu as Menu | undefined),
    click() {
      if (item.type === 'checkbox') item.checked = !item.checked;
      click?.(item as never, undefined, {} as never);
    },
  };
  return item;
};

export class Menu extends EventEmitter {
  static #application: Menu | null = null;
  static setApplicationMenu = (menu: Menu | null) => {
    Menu.#application = menu;
  };
  static getApplicationMenu = () => Menu.#application;
  static buildFromTemplate = (template: MenuItemConstructorOptions[]) => {
    const menu = new Menu();
    menu.items = template.map(itemFrom);
    return menu;
  };

  items: MenuItem[] = [];

  find(matches: (item: MenuItem) => boolean): MenuItem | undefined {
    for (const item of this.items) {
      const found = matches(item) ? item : item.submenu?.find(matches);
      if (found) return found;
    }
    return undefined;
  }
}
