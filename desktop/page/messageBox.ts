/** These functions are sent into an empty page as text: they may use nothing from outside themselves. */

export interface MessageBoxContent {
  /** The window's width, which it may not have yet while it is filled. */
  width: number;
  message: string;
  detail: string;
  buttons: string[];
  defaultId: number;
  cancelId: number;
  checkboxLabel: string;
  checkboxChecked: boolean;
}

/** Answers the height that the content needs. */
export const fillMessageBox = (content: MessageBoxContent): number => {
  const add = <K extends keyof HTMLElementTagNameMap>(parent: HTMLElement, tag: K, text = '') => {
    const element = parent.appendChild(document.createElement(tag));
    element.textContent = text;
    return element;
  };
  add(
    document.head,
    'style',
    `:root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif; }
    body { margin: 0; padding: 24px; background: Canvas; color: CanvasText; box-sizing: border-box; }
    h1 { margin: 0 0 8px; font-size: 17px; }
    p { margin: 0 0 16px; white-space: pre-wrap; }
    label { display: flex; gap: 8px; align-items: center; margin-bottom: 16px; }
    footer { display: flex; flex-direction: row-reverse; gap: 8px; }
    button { font: inherit; padding: 6px 16px; border: 1px solid #8888; border-radius: 6px; background: none; }
    button:hover { background: #8882; }
    button.default { background: #1f7799; border-color: #1f7799; color: white; }`,
  );
  document.documentElement.lang = navigator.language;
  const { body } = document;
  body.style.width = `${content.width}px`;
  add(body, 'h1', content.message);
  if (content.detail) add(body, 'p', content.detail);
  if (content.checkboxLabel) {
    const label = add(body, 'label');
    const box = add(label, 'input');
    box.type = 'checkbox';
    box.checked = content.checkboxChecked;
    label.append(content.checkboxLabel);
  }
  const row = add(body, 'footer');
  for (const [at, text] of content.buttons.entries())
    add(row, 'button', text).classList.toggle('default', at === content.defaultId);
  return body.offsetHeight;
};

export const awaitMessageBox = ({ defaultId, cancelId }: MessageBoxContent) =>
  new Promise<{ response: number; checkboxChecked: boolean }>((resolve) => {
    const buttons = [...document.querySelectorAll('button')];
    const answer = (response: number) =>
      resolve({ response, checkboxChecked: document.querySelector('input')?.checked ?? false });
    for (const [at, button] of buttons.entries()) button.onclick = () => answer(at);
    addEventListener('keydown', ({ key }) => key === 'Escape' && answer(cancelId));
    buttons[defaultId]?.focus();
  });
