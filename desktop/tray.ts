import { EventEmitter } from 'node:events';
import { type Address, type Bus, type BusInterface, sessionBus } from './dbus/bus.ts';
import { type MenuObject, menuObject } from './dbus/menuObject.ts';
import { manifest } from './folders.ts';
import type { Menu } from './menu.ts';
import { imageFrom, type NativeImage } from './nativeImage.ts';

const ITEM = 'org.kde.StatusNotifierItem';
const ITEM_PATH = '/StatusNotifierItem';
const MENU_PATH = '/MenuBar';
const watcher: Address = {
  service: 'org.kde.StatusNotifierWatcher',
  path: '/StatusNotifierWatcher',
  name: 'org.kde.StatusNotifierWatcher',
};
const names: Address = {
  service: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  name: 'org.freedesktop.DBus',
};

const DESCRIPTION: BusInterface = {
  name: ITEM,
  methods: {
    Activate: ['ii', ''],
    SecondaryActivate: ['ii', ''],
    ContextMenu: ['ii', ''],
    Scroll: ['is', ''],
  },
  properties: {
    Category: 's',
    Id: 's',
    Title: 's',
    Status: 's',
    WindowId: 'i',
    IconName: 's',
    IconPixmap: 'a(iiay)',
    ItemIsMenu: 'b',
    Menu: 'o',
    ToolTip: '(sa(iiay)ss)',
  },
  signals: { NewIcon: [''], NewToolTip: [''], NewStatus: ['s'] },
};

let panel: Bus | undefined;

/** Before the program is ready: a tray icon that nobody can see would hide its window for good. */
export const findTray = async (): Promise<void> => {
  const bus = await sessionBus();
  if (!bus) return;
  // At login the panel may come later than the program.
  bus.on(names, 'NameOwnerChanged', (name, _before, after) => {
    if (name === watcher.service && after) panel = bus;
  });
  const [present] = await bus.call(names, 'NameHasOwner', 's', [watcher.service]);
  if (present) panel = bus;
};

/** Alpha first, as the panels want it. */
const pixmap = (image: NativeImage) => {
  const { width, height, rgba } = image.pixels();
  const argb = Buffer.alloc(rgba.length);
  for (let at = 0; at < rgba.length; at += 4) {
    argb[at] = rgba[at + 3]!;
    rgba.copy(argb, at + 1, at, at + 3);
  }
  return [[width, height, argb]];
};

export class Tray extends EventEmitter {
  readonly #bus: Bus;
  readonly #menu: MenuObject;
  readonly #item;
  #destroyed = false;

  constructor(image: string | NativeImage) {
    super();
    // No fault, so the log needs no trace of the calls.
    if (!panel) throw Object.assign(new Error('this desktop shows none'), { stack: undefined });
    this.#bus = panel;
    const press = () => this.emit('click', {}, { x: 0, y: 0, width: 0, height: 0 });
    this.#item = {
      Category: 'ApplicationStatus',
      Id: manifest.name,
      Title: manifest.productName,
      Status: 'Active',
      WindowId: 0,
      IconName: '',
      IconPixmap: pixmap(imageFrom(image)),
      ItemIsMenu: false,
      Menu: MENU_PATH,
      ToolTip: ['', [], '', ''] as unknown[],
      Activate: press,
      SecondaryActivate: press,
      ContextMenu() {},
      Scroll() {},
    };
    this.#bus.offer(ITEM_PATH, DESCRIPTION, this.#item);
    this.#menu = menuObject(this.#bus, MENU_PATH);
    this.#register();
    // The panel may start anew, and knows nothing then.
    this.#bus.on(names, 'NameOwnerChanged', (name, _before, after) => {
      if (name === watcher.service && after) this.#register();
    });
  }

  #register() {
    this.#bus.call(watcher, 'RegisterStatusNotifierItem', 's', [ITEM_PATH]).catch((error: Error) => {
      console.warn('[desktop] no tray icon:', error.message);
    });
  }

  setImage(image: string | NativeImage): void {
    this.#item.IconPixmap = pixmap(imageFrom(image));
    this.#bus.signal(ITEM_PATH, ITEM, 'NewIcon');
  }

  setToolTip(text: string): void {
    const [title = '', ...rest] = text.split('\n');
    this.#item.ToolTip = ['', [], title, rest.join('\n')];
    this.#bus.signal(ITEM_PATH, ITEM, 'NewToolTip');
  }

  setContextMenu(menu: Menu | null): void {
    this.#menu.show(menu);
  }

  popUpContextMenu(): void {}

  destroy(): void {
    this.#destroyed = true;
    this.#item.Status = 'Passive';
    this.#bus.signal(ITEM_PATH, ITEM, 'NewStatus', 's', ['Passive']);
  }
  isDestroyed = () => this.#destroyed;
}
