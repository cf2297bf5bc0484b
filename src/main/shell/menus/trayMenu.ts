/** What the tray's menu holds; `tray.ts` shows it. */
import type { MenuItemConstructorOptions } from 'electron';
import type { TextIn } from '#shared/translationTable.ts';

/** The two helpers that the tray switches. */
export type TrayFlag = 'suggestions' | 'recall';

export interface TrayMenuParts {
  text(key: TextIn<'mainProcess'>): string;
  isOff: boolean;
  flags: Record<TrayFlag, boolean>;
  turnOn(): void;
  open(): void;
  setFlag(flag: TrayFlag, on: boolean): void;
  quit(): void;
}

const separator = { type: 'separator' } as const;

export const trayMenu = (parts: TrayMenuParts): MenuItemConstructorOptions[] => {
  const { text, isOff, flags, turnOn, open, setFlag, quit } = parts;
  const flagItem = (flag: TrayFlag, label: TextIn<'mainProcess'>): MenuItemConstructorOptions => ({
    label: text(label),
    type: 'checkbox',
    checked: flags[flag],
    click: ({ checked }) => setFlag(flag, checked),
  });
  return [
    ...(isOff ? [{ label: text('trayTurnOn'), click: turnOn }] : []),
    { label: text('trayOpen'), click: open },
    separator,
    flagItem('suggestions', 'traySuggestions'),
    flagItem('recall', 'trayRecall'),
    separator,
    { label: text('trayQuit'), click: quit },
  ];
};
