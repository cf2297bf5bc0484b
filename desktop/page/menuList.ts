/** These functions are sent into an empty page as text: they may use nothing from outside themselves. */

export interface MenuLine {
  id: string;
  label: string;
  kind: 'heading' | 'separator' | 'item';
  keys: string;
}

/** Answers the size that the menu needs. */
export const fillMenuList = (lines: MenuLine[]): { width: number; height: number } => {
  const { head, body } = document;
  head.appendChild(document.createElement('style')).textContent = `
    :root { color-scheme: light dark; font: 14px/1.4 system-ui, sans-serif; }
    body { margin: 0; padding: 4px; width: max-content; background: Canvas; color: CanvasText; }
    h2 { margin: 6px 12px 2px; font-size: 12px; opacity: 0.7; }
    hr { margin: 4px 8px; border: 0; border-top: 1px solid GrayText; }
    button { display: flex; justify-content: space-between; gap: 32px; width: 100%; padding: 5px 12px;
      font: inherit; color: inherit; background: none; border: 0; border-radius: 4px; }
    button:focus { background: Highlight; color: HighlightText; outline: none; }`;
  for (const { id, label, kind, keys } of lines) {
    const line = document.createElement({ heading: 'h2', separator: 'hr', item: 'button' }[kind]);
    line.id = id;
    if (kind !== 'separator') line.append(label);
    if (keys) line.appendChild(document.createElement('span')).textContent = keys;
    body.append(line);
  }
  return { width: body.offsetWidth, height: body.offsetHeight };
};

/** Answers the id of the chosen line, or an empty text. */
export const awaitMenuChoice = () =>
  new Promise<string>((resolve) => {
    const buttons = [...document.querySelectorAll('button')];
    for (const button of buttons) {
      button.onclick = () => resolve(button.id);
      button.onmouseenter = () => button.focus();
    }
    addEventListener('keydown', ({ key }) => {
      if (key === 'Escape') resolve('');
      const step = { ArrowDown: 1, ArrowUp: -1 }[key];
      if (!step) return;
      const at = buttons.indexOf(document.activeElement as HTMLButtonElement);
      buttons.at((at + step) % buttons.length)?.focus();
    });
    buttons[0]?.focus();
  });
