const CHAT_MS = 60_000;

/** Whether a game's chat box is open, guessed from its keys: Enter opens it and sends, Escape closes it. */
export interface GameChat {
  onHardKey(key: 'enter' | 'escape'): void;
  onKey(): void;
  isOpen(): boolean;
}

export const createGameChat = (): GameChat => {
  let open = false;
  let lastAt = Number.NEGATIVE_INFINITY;
  const isOver = () => Date.now() - lastAt > CHAT_MS;
  const isOpen = () => {
    if (open && isOver()) open = false;
    return open;
  };
  return {
    onHardKey(key) {
      open = key === 'enter' && (isOver() || !open);
      if (key === 'enter') lastAt = Date.now();
    },
    onKey() {
      if (isOpen()) lastAt = Date.now();
    },
    isOpen,
  };
};
