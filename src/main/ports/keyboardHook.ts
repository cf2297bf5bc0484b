/** The system-wide keyboard and mouse hook: it hears every key after the application has had it. */
export interface HookKeyDown {
  /** PC set-1 scan code, extended keys with 0x0E00 added. */
  keycode: number;
  shiftKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  metaKey: boolean;
  /** In milliseconds, on the system's own clock. */
  time?: number;
}

export interface KeyListeners {
  keydown(event: HookKeyDown): void;
  keyup(event: HookKeyDown): void;
}

export interface KeyboardHook {
  /** Hook key codes by name, such as "ArrowUp". */
  readonly keyCodes: Readonly<Record<string, number>>;
  /** Both answer how to stop listening. */
  listenToKeys(listeners: KeyListeners): () => void;
  listenToMouseDown(listener: () => void): () => void;
  /** Throws when the system refuses. */
  start(): void;
  stop(): void;
}

export interface LoadedHook {
  hook: KeyboardHook | null;
  /** Why the first load failed, also when a second one went well. */
  error: string | null;
}
