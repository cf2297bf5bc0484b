import { EventEmitter } from 'node:events';
import type { NotificationConstructorOptions } from 'electron';
import { type Address, type Bus, sessionBus } from './dbus/bus.ts';
import { manifest } from './folders.ts';
import { sayOnce } from './sayOnce.ts';

const server: Address = {
  service: 'org.freedesktop.Notifications',
  path: '/org/freedesktop/Notifications',
  name: 'org.freedesktop.Notifications',
};

const shown = new Map<number, Notification>();
let listening: Promise<Bus> | undefined;

const connect = async () => {
  const bus = await sessionBus();
  if (!bus) throw new Error('this desktop shows no notices');
  bus.on(server, 'ActionInvoked', (id) => shown.get(id as number)?.emit('click', {}));
  bus.on(server, 'NotificationClosed', (id) => {
    shown.get(id as number)?.emit('close', {});
    shown.delete(id as number);
  });
  return bus;
};

/** Bodies may hold markup; the program's are plain. */
const plain = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

export class Notification extends EventEmitter {
  static isSupported = () => true;

  readonly #options: NotificationConstructorOptions;
  #id: Promise<number> | undefined;

  constructor(options: NotificationConstructorOptions = {}) {
    super();
    this.#options = options;
  }

  show(): void {
    this.#id = this.#send();
    this.#id
      .then((id) => {
        shown.set(id, this);
        this.emit('show', {});
      })
      .catch((error: Error) => {
        sayOnce(`a notice was not shown: ${error.message}`);
        this.emit('failed', {}, error.message);
      });
  }

  async #send() {
    listening ??= connect();
    const bus = await listening;
    const { title = '', body = '', icon, silent = false, actions = [] } = this.#options;
    const hints = silent ? [['suppress-sound', ['b', true]]] : [];
    const picture = typeof icon === 'string' ? icon : '';
    // A click on the notice itself. Xfce shows a button for it, and nothing without a label.
    const label = actions[0]?.text ?? manifest.productName;
    const click = this.listenerCount('click') > 0 ? ['default', label] : [];
    const values = [manifest.productName, 0, picture, title, plain(body), click, hints, -1];
    return (await bus.call(server, 'Notify', 'susssasa{sv}i', values))[0] as number;
  }

  close(): void {
    void this.#id
      ?.then(async (id) => (await listening)?.call(server, 'CloseNotification', 'u', [id]))
      .catch(() => {});
  }
}
