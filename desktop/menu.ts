import { EventEmitter } from 'node:events';
import type { MenuItemConstructorOptions } from 'electron';

/** Held for whoever shows it: the browser's windows have no menu bar. */
export class Menu extends EventEmitter {
  static #application: Menu | null = null;
  static setApplicationMenu = (menu: Menu | null) => {
    Menu.#application = menu;
  };
  static getApplicationMenu = () => Menu.#application;
  static buildFromTemplate = (template: MenuItemConstructorOptions[]) => new Menu(template);

  readonly items: MenuItemConstructorOptions[];
  constructor(items: MenuItemConstructorOptions[] = []) {
    super();
    this.items = items;
  }
}
