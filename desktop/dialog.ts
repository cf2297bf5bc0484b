import type { Dialog, MessageBoxOptions, MessageBoxReturnValue } from 'electron';
import { BrowserWindow } from './browserWindow.ts';
import { awaitMessageBox, fillMessageBox, type MessageBoxContent } from './page/messageBox.ts';

const WIDTH = 480;

const showMessageBox = async (
  ...args: [BrowserWindow, MessageBoxOptions] | [MessageBoxOptions]
): Promise<MessageBoxReturnValue> => {
  const [parent, options] = args.length === 2 ? args : [undefined, args[0]];
  const { title = '', message, detail = '', buttons = [] } = options;
  const content: MessageBoxContent = {
    width: WIDTH,
    message,
    detail,
    buttons: buttons.length > 0 ? buttons : ['OK'],
    defaultId: options.defaultId ?? 0,
    cancelId: options.cancelId ?? 0,
    checkboxLabel: options.checkboxLabel ?? '',
    checkboxChecked: options.checkboxChecked ?? false,
  };
  const { x, y } = parent?.getBounds() ?? {};
  const box = new BrowserWindow({
    title,
    // On the display of the window that asks; its middle follows.
    x,
    y,
    width: WIDTH,
    height: 200,
    show: false,
    resizable: false,
    parent: parent as never,
  });
  const run = <Answer>(action: (given: MessageBoxContent) => Answer | Promise<Answer>) =>
    box.webContents.executeJavaScript(`(${action})(${JSON.stringify(content)})`) as Promise<Answer>;
  const closed = new Promise<MessageBoxReturnValue>((resolve) => {
    box.once('closed', () =>
      resolve({ response: content.cancelId, checkboxChecked: content.checkboxChecked }),
    );
  });

  box.setSize(WIDTH, await run(fillMessageBox));
  box.center();
  // Before anybody sees it: who knows the question presses Enter at once.
  const answered = run(awaitMessageBox);
  box.show();
  const answer = await Promise.race([answered, closed]);
  box.destroy();
  return answer;
};

/** As Electron does on Linux before its windows can show. */
const showErrorBox = (title: string, content: string) => console.error(`${title}\n${content}`);

export const dialog = { showMessageBox, showErrorBox } satisfies Partial<Record<keyof Dialog, unknown>>;
