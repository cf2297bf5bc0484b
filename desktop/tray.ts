import { EventEmitter } from 'node:events';
import type { Menu } from './menu.ts';
import { sayOnce } from './sayOnce.ts';

export class Tray extends EventEmitter {
  constructor() {
    super();
    sayOnce('this desktop shows no tray icon');
  }
  setToolTip(): void {}
  setContextMenu(_menu: Menu | null): void {}
  setImage(): void {}
  destroy(): void {}
  /** So that the program doesn't hide its window behind an icon that nobody sees. */
  isDestroyed = () => true;
}
