export interface PageNotice {
  title: string;
  body?: string;
  /** An address. */
  icon?: string;
  silent?: boolean;
}

interface Desk {
  show(id: number, notice: PageNotice): void;
  close(id: number): void;
}

/**
 * Runs in the page's own world. The browser's notices have buttons that bring its window forward or open its settings:
 * here neither leads anywhere.
 */
export const replaceNotices = ({ show, close }: Desk): void => {
  let lastId = 0;
  class PageNotification extends EventTarget {
    static readonly permission = 'granted';
    static requestPermission = async () => 'granted';
    readonly #id: number;

    constructor(title: string, { body, icon, silent }: Omit<PageNotice, 'title'> = {}) {
      super();
      lastId += 1;
      this.#id = lastId;
      show(lastId, { title, body, icon, silent });
    }

    close() {
      close(this.#id);
    }
  }
  Object.assign(globalThis, { Notification: PageNotification });
};
