import { EventEmitter } from 'node:events';
import type {
  BrowserWindowConstructorOptions,
  BrowserWindow as ElectronBrowserWindow,
  Rectangle,
} from 'electron';
import { cancellable } from './cancellable.ts';
import { manifest } from './folders.ts';
import { imageFrom, type NativeImage } from './nativeImage.ts';
import { scaleFactor, screen } from './screen.ts';
import { sharedBrowser } from './sharedBrowser.ts';
import { pressMenuKey } from './showMenu.ts';
import { WebContents } from './webContents.ts';
import { roundedShape } from './x11/roundedShape.ts';
import { type TopWindow, topWindow, type WindowState } from './x11/topWindow.ts';
import { xDisplay } from './x11/xDisplay.ts';

interface Size {
  width: number;
  height: number;
}

const toPixels = <T extends object>(measures: T): T =>
  Object.fromEntries(
    Object.entries(measures).map(([key, value]) => [key, Math.round((value as number) * scaleFactor())]),
  ) as T;
const fromPixels = <T extends object>(measures: T): T =>
  Object.fromEntries(
    Object.entries(measures).map(([key, value]) => [key, Math.round((value as number) / scaleFactor())]),
  ) as T;

const centred = ({ width, height }: Size, area: Rectangle): Rectangle => ({
  x: Math.round(area.x + (area.width - width) / 2),
  y: Math.round(area.y + (area.height - height) / 2),
  width,
  height,
});

/** Every window that is not destroyed, in the order in which they were made. */
const openWindows = new Set<BrowserWindow>();
let lastId = 0;
/** The icon of the first window that names one; the others would show the browser's. */
let programIcon: string | NativeImage | undefined;
/** Pictures by their files: all windows have the same one, and it takes a while to read. */
const icons = new Map<string, NativeImage>();
const iconFrom = (icon: string | NativeImage): NativeImage => {
  if (typeof icon !== 'string') return icon;
  const known = icons.get(icon) ?? imageFrom(icon);
  icons.set(icon, known);
  return known;
};

type Offered =
  | 'loadURL'
  | 'show'
  | 'showInactive'
  | 'hide'
  | 'close'
  | 'destroy'
  | 'focus'
  | 'blur'
  | 'moveTop'
  | 'minimize'
  | 'restore'
  | 'maximize'
  | 'unmaximize'
  | 'setFullScreen'
  | 'setAlwaysOnTop'
  | 'setSkipTaskbar'
  | 'setVisibleOnAllWorkspaces'
  | 'flashFrame'
  | 'setOpacity'
  | 'getOpacity'
  | 'setBounds'
  | 'getBounds'
  | 'getContentBounds'
  | 'setSize'
  | 'getSize'
  | 'setPosition'
  | 'getPosition'
  | 'center'
  | 'setMinimumSize'
  | 'setMaximumSize'
  | 'setResizable'
  | 'setTitle'
  | 'getTitle'
  | 'isDestroyed'
  | 'isVisible'
  | 'isFocused'
  | 'isMinimized'
  | 'isMaximized'
  | 'isFullScreen'
  | 'isAlwaysOnTop'
  | 'getNativeWindowHandle'
  | 'setMenu'
  | 'setMenuBarVisibility'
  | 'isMenuBarVisible'
  | 'setTouchBar'
  | 'setBackgroundColor';

export class BrowserWindow extends EventEmitter implements Pick<ElectronBrowserWindow, Offered> {
  static getAllWindows = () => [...openWindows];
  static fromId = (id: number) => [...openWindows].find((window) => window.id === id) ?? null;
  static fromWebContents = (page: WebContents) =>
    [...openWindows].find((window) => window.webContents === page) ?? null;
  static getFocusedWindow = () => [...openWindows].find((window) => window.isFocused()) ?? null;

  readonly id: number;
  readonly webContents: WebContents;
  readonly #handle = Buffer.alloc(8);
  /** The window itself, once the browser has made it. Until then wishes wait. */
  #window: TopWindow | undefined;
  #waiting: ((window: TopWindow) => void)[] = [];
  #bounds: Rectangle;
  /** Where the window stood when it last said so; wishes come in between. */
  #seenBounds: Rectangle;
  #min: Size | undefined;
  #max: Size | undefined;
  #resizable: boolean;
  readonly #focusable: boolean;
  #states = new Set<WindowState>();
  /** As the window manager told them last. */
  #seenStates = new Set<WindowState>();
  #visible = false;
  #focused = false;
  /** What is typed would reach no page, though the window has the keyboard. */
  #pageLacksKeys = true;
  #destroyed = false;
  /** The browser paints a window white until its page has painted: it comes up with that, not before. */
  #firstPicture: Promise<void> | undefined;
  #title: string;
  #opacity = 1;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    lastId += 1;
    this.id = lastId;
    const { width = 800, height = 600, x, y, webPreferences = {} } = options;
    const place = centred({ width, height }, screen.getPrimaryDisplay().workArea);
    this.#bounds = { ...place, x: x ?? place.x, y: y ?? place.y };
    this.#seenBounds = this.#bounds;
    this.#title = options.title ?? '';
    this.#resizable = options.resizable ?? true;
    this.#focusable = options.focusable ?? true;
    const { minWidth = 0, minHeight = 0, maxWidth, maxHeight } = options;
    if (minWidth || minHeight) this.#min = { width: minWidth, height: minHeight };
    if (maxWidth && maxHeight) this.#max = { width: maxWidth, height: maxHeight };

    this.webContents = new WebContents({
      preload: webPreferences.preload,
      backgroundColor: options.backgroundColor,
      backgroundThrottling: webPreferences.backgroundThrottling ?? true,
      transparent: options.transparent ?? false,
      wantsToClose: () => this.close(),
      pressed: (chord) => pressMenuKey(chord, () => this.#openMenuList()),
      paints: (card) => this.#with((window) => window.cutTo(card ? roundedShape(toPixels(card)) : [])),
      lost: () => this.#end(),
    });
    this.webContents.once('dom-ready', () => this.emit('ready-to-show'));
    // The browser gives the keyboard to nobody when its window came forward before the page, or was minimised.
    this.webContents.on('dom-ready', () => {
      this.#pageLacksKeys = true;
      if (this.#focused) this.#focusPage();
    });

    openWindows.add(this);
    this.#create(options).catch((error: Error) => {
      if (!this.#destroyed) console.error('[desktop] a window did not open:', error.message);
    });
    programIcon ??= options.icon as string | NativeImage | undefined;
    if (programIcon) this.setIcon((options.icon as string | NativeImage) ?? programIcon);
    if (options.alwaysOnTop) this.setAlwaysOnTop(true);
    if (options.skipTaskbar) this.setSkipTaskbar(true);
    if (options.fullscreen) this.setFullScreen(true);
    if (options.show ?? true) {
      this.#firstPicture = this.webContents.paintAhead().then(() => {
        this.#firstPicture = undefined;
      });
      this.#show(options.focusable ?? true);
    } else this.webContents.noteVisible(false);
  }

  async #create({ frame = true, focusable = true, parent }: BrowserWindowConstructorOptions) {
    const browser = await sharedBrowser();
    const id = await browser.openWindow(this.#title, (page) => this.webContents.attach(browser, page));
    const window = await topWindow(await xDisplay(), id, {
      focus: () => this.#noteFocus(true),
      blur: () => this.#noteFocus(false),
      moved: (bounds) => this.#noteBounds(fromPixels(bounds)),
      away: () => {
        this.#pageLacksKeys = true;
      },
      states: (states) => this.#noteStates(states),
    });
    if (this.#destroyed) return;
    this.#handle.writeUInt32LE(id);
    this.#window = window;
    window.setOwner(manifest.productName, process.pid);
    if (this.#title) window.setTitle(this.#title);
    if (!frame) window.setFrame(false);
    // What takes no focus and has no frame floats above everything, and no window manager has a say in it.
    if (!frame && !focusable) window.setManaged(false);
    if (parent) window.setParent(parent.getNativeWindowHandle().readUInt32LE(0));
    this.#applyLimits(window);
    window.setBounds(toPixels(this.#bounds));
    for (const use of this.#waiting.splice(0)) use(window);
  }

  #with(use: (window: TopWindow) => void) {
    if (this.#destroyed) return;
    if (this.#window) use(this.#window);
    else this.#waiting.push(use);
  }

  /** The browser brings the whole window forward with its page, so only where it must be asked. */
  #focusPage() {
    // Before there is a page it would be for nothing, and might bring back a window that was just minimised.
    if (!this.#pageLacksKeys || !this.webContents.getURL()) return;
    this.#with((window) =>
      window.ifStillFocused(() => {
        this.#pageLacksKeys = false;
        return this.webContents.focus();
      }),
    );
  }

  #noteFocus(told: boolean) {
    // The news of a hidden window's focus may come late, or not at all.
    const focused = told && this.#visible;
    if (focused === this.#focused) return;
    this.#focused = focused;
    if (focused) this.#focusPage();
    this.emit(focused ? 'focus' : 'blur', {});
  }

  #noteBounds(bounds: Rectangle) {
    const { x, y, width, height } = this.#seenBounds;
    this.#bounds = bounds;
    this.#seenBounds = bounds;
    if (!this.#visible) return;
    if (bounds.x !== x || bounds.y !== y) this.emit('move', {});
    if (bounds.width !== width || bounds.height !== height) this.emit('resize', {});
  }

  #noteStates(now: ReadonlySet<WindowState>) {
    const before = this.#seenStates;
    this.#states = new Set(now);
    this.#seenStates = new Set(now);
    const changes: [WindowState, string, string][] = [
      ['minimized', 'minimize', 'restore'],
      ['maximized', 'maximize', 'unmaximize'],
      ['fullscreen', 'enter-full-screen', 'leave-full-screen'],
    ];
    for (const [state, begins, ends] of changes) {
      if (now.has(state) !== before.has(state)) this.emit(now.has(state) ? begins : ends, cancellable());
    }
  }

  #setState(state: WindowState, on: boolean) {
    if (on) this.#states.add(state);
    else this.#states.delete(state);
    this.#with((window) => window.setState(state, on));
  }

  #applyLimits(window: TopWindow) {
    const { width, height } = this.#bounds;
    const fixed = this.#resizable ? undefined : { width, height };
    const min = fixed ?? this.#min;
    const max = fixed ?? this.#max;
    window.setLimits({ min: min && toPixels(min), max: max && toPixels(max) });
  }

  #show(focus: boolean) {
    this.#visible = true;
    const show = () => {
      if (!this.#visible) return;
      this.webContents.noteVisible(true);
      this.#with((window) => window.show({ focus }));
    };
    if (this.#firstPicture) void this.#firstPicture.then(show);
    else show();
  }

  #openMenuList() {
    const { x, y } = this.#bounds;
    return new BrowserWindow({ x, y, show: false, frame: false, skipTaskbar: true, parent: this as never });
  }

  #end() {
    if (this.#destroyed) return;
    this.#destroyed = true;
    openWindows.delete(this);
    this.#window?.dispose();
    this.webContents.dispose();
    this.emit('closed');
  }

  loadURL = (url: string) => this.webContents.loadURL(url);
  loadFile = (path: string) => this.webContents.loadURL(new URL(path, 'file:///').href);
  reload = () => this.webContents.reload();
  capturePage = () => this.webContents.capturePage();

  show(): void {
    const before = this.#visible;
    this.#show(true);
    if (!before) this.emit('show', {});
  }

  showInactive(): void {
    const before = this.#visible;
    this.#show(false);
    if (!before) this.emit('show', {});
  }

  hide(): void {
    if (!this.#visible) return;
    this.#visible = false;
    this.webContents.noteVisible(false);
    this.#with((window) => window.hide());
    this.emit('hide', {});
    this.#noteFocus(false);
  }

  close(): void {
    if (this.#destroyed) return;
    const event = cancellable();
    this.emit('close', event);
    if (!event.defaultPrevented) this.destroy();
  }

  destroy(): void {
    this.#end();
  }

  focus(): void {
    if (this.#visible) this.#with((window) => window.focus());
  }

  blur(): void {}

  moveTop(): void {
    this.#with((window) => window.raise());
  }

  minimize(): void {
    if (this.#visible) {
      this.#with((window) => window.minimize());
      return;
    }
    this.#visible = true;
    this.#with((window) => window.show({ focus: false, minimized: true }));
    this.emit('show', {});
  }

  restore(): void {
    this.#with((window) => {
      window.setState('minimized', false);
      window.show({ focus: true });
    });
  }

  maximize = () => this.#setState('maximized', true);
  unmaximize = () => this.#setState('maximized', false);
  setFullScreen = (on: boolean) => this.#setState('fullscreen', on);
  setAlwaysOnTop = (on: boolean) => this.#setState('above', on);
  setSkipTaskbar = (on: boolean) => this.#setState('offTaskbar', on);
  setVisibleOnAllWorkspaces = (on: boolean) => this.#setState('everywhere', on);

  flashFrame = (on: boolean) => this.#setState('attention', on);

  setOpacity(opacity: number): void {
    this.#opacity = opacity;
    this.#with((window) => window.setOpacity(opacity));
  }
  getOpacity = () => this.#opacity;

  setBounds(bounds: Partial<Rectangle>): void {
    this.#bounds = { ...this.#bounds, ...bounds };
    this.#with((window) => {
      this.#applyLimits(window);
      window.setBounds(toPixels(bounds));
    });
  }
  getBounds = () => ({ ...this.#bounds });
  getContentBounds = this.getBounds;

  setSize = (width: number, height: number) => this.setBounds({ width, height });
  getSize = () => [this.#bounds.width, this.#bounds.height];
  setPosition = (x: number, y: number) => this.setBounds({ x, y });
  getPosition = () => [this.#bounds.x, this.#bounds.y];
  center = () => this.setBounds(centred(this.#bounds, screen.getDisplayMatching(this.#bounds).workArea));

  setMinimumSize(width: number, height: number): void {
    this.#min = { width, height };
    this.#with((window) => this.#applyLimits(window));
  }
  setMaximumSize(width: number, height: number): void {
    this.#max = { width, height };
    this.#with((window) => this.#applyLimits(window));
  }
  setResizable(resizable: boolean): void {
    this.#resizable = resizable;
    this.#with((window) => this.#applyLimits(window));
  }

  setTitle(title: string): void {
    this.#title = title;
    this.#with((window) => window.setTitle(title));
  }
  getTitle = () => this.#title;

  isDestroyed = () => this.#destroyed;
  isVisible = () => this.#visible && !this.#destroyed;
  isFocusable = () => this.#focusable;
  isFocused = () => this.#focused && !this.#destroyed;
  isMinimized = () => this.#states.has('minimized');
  isMaximized = () => this.#states.has('maximized');
  isFullScreen = () => this.#states.has('fullscreen');
  isAlwaysOnTop = () => this.#states.has('above');

  /** The X11 id of the window, little-endian in the first four bytes. */
  getNativeWindowHandle = () => this.#handle;

  setMenu(): void {}
  setMenuBarVisibility(): void {}
  /** Alt opens the menu in one piece. */
  isMenuBarVisible = () => false;
  setIcon(icon: string | NativeImage): void {
    this.#with((window) => window.setIcon(iconFrom(icon).pixels()));
  }
  setTouchBar(): void {}
  setBackgroundColor(): void {}
}
