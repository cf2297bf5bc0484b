/** Sends key injections to the input helper of a Wayland session, and matches its answers to the commands. */

export type PasteKind = 'ctrl-v' | 'shift-insert';
export type KeyOnClearResult = 'pasted' | 'dropped' | 'unknown';

/** Takes one command line; answers whether it was written to the helper's input. */
type Sink = (line: string) => boolean;

export interface WaylandInject {
  setSink(sink: Sink): void;
  /** Going inactive fails every command that still waits for its answer. */
  setActive(active: boolean): void;
  isActive(): boolean;
  /** The keys that the suggestion popup handles: Tab and Escape, with `arrows` also Up and Down. */
  popupGrab(on: boolean, arrows?: boolean): boolean;
  notePopupGrab(active: boolean): void;
  isPopupGrabActive(): boolean;
  key(chord: string): boolean;
  backspace(count: number): boolean;
  paste(kind: PasteKind): boolean;
  releaseMods(): boolean;
  /** The helper's answer to the command with this number. */
  resolveInject(seq: number, ok: boolean): void;
  /** Each tracked operation answers undefined when it could not be sent: the caller then presses keys itself. */
  sendTracked(command: string, limitMs: number): Promise<boolean> | undefined;
  pasteTracked(kind: PasteKind, limitMs?: number): Promise<boolean> | undefined;
  /** Pastes as soon as the user holds no modifier. */
  pasteOnClearTracked(kind: PasteKind, limitMs?: number): Promise<KeyOnClearResult> | undefined;
  copyOnClearTracked(limitMs?: number): Promise<boolean> | undefined;
  backspaceTracked(count: number, limitMs?: number): Promise<boolean> | undefined;
}

const chordOf = (kind: PasteKind) => (kind === 'shift-insert' ? 'shift+insert' : 'ctrl+v');

export const createWaylandInject = (): WaylandInject => {
  let sink: Sink | null = null;
  let active = false;
  let popupGrabbed = false;
  let lastSeq = 0;
  const pending = new Map<number, (ok: boolean) => void>();

  const write = (line: string): boolean => {
    try {
      return sink?.(line) ?? false;
    } catch {
      return false;
    }
  };
  const isActive = () => active && sink !== null;
  const send = (line: string) => isActive() && write(line);

  const track = <T>(
    command: string,
    limitMs: number,
    { answerOf, late }: { answerOf: (ok: boolean) => T; late: T },
  ): Promise<T> | undefined => {
    if (!isActive()) return undefined;
    lastSeq += 1;
    const seq = lastSeq;
    if (!write(`${command} @${seq}`)) return undefined;
    return new Promise((resolve) => {
      const timer = setTimeout(() => {
        pending.delete(seq);
        resolve(late);
      }, limitMs);
      pending.set(seq, (ok) => {
        clearTimeout(timer);
        resolve(answerOf(ok));
      });
    });
  };

  const resolveInject = (seq: number, ok: boolean) => {
    const resolve = pending.get(seq);
    pending.delete(seq);
    resolve?.(ok);
  };

  const sendTracked = (command: string, limitMs: number) =>
    track(command, limitMs, { answerOf: (ok) => ok, late: false });

  return {
    setSink(next) {
      sink = next;
    },
    setActive(next) {
      active = next;
      if (active) return;
      popupGrabbed = false;
      for (const seq of [...pending.keys()]) resolveInject(seq, false);
    },
    isActive,
    popupGrab(on, arrows = false) {
      // A grab is always released, or these keys would stay lost to the whole desktop.
      if (!on) return write('popup-grab off');
      return send(`popup-grab on ${arrows ? 1 : 0}`);
    },
    notePopupGrab(grabbed) {
      popupGrabbed = grabbed;
    },
    isPopupGrabActive: () => active && popupGrabbed,
    key: (chord) => send(`key ${chord}`),
    backspace: (count) => count >= 1 && send(`backspace ${Math.floor(count)}`),
    paste: (kind) => send(`key ${chordOf(kind)}`),
    releaseMods: () => send('release-mods'),
    resolveInject,
    sendTracked,
    pasteTracked: (kind, limitMs = 2000) => sendTracked(`key ${chordOf(kind)}`, limitMs),
    pasteOnClearTracked: (kind, limitMs = 3000) =>
      track<KeyOnClearResult>(`key-on-clear ${chordOf(kind)}`, limitMs, {
        answerOf: (ok) => (ok ? 'pasted' : 'dropped'),
        late: 'unknown',
      }),
    copyOnClearTracked: (limitMs = 2500) => sendTracked('key-on-clear ctrl+c', limitMs),
    backspaceTracked: (count, limitMs = 2000) =>
      count >= 1 ? sendTracked(`backspace ${Math.floor(count)}`, limitMs) : undefined,
  };
};

/** The one that the input helper's manager connects. */
export const waylandInject = createWaylandInject();
