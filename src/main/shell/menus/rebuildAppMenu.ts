import { heldProfile } from '#main/shell/heldProfile.ts';
import { liveWindow } from '#main/shell/windows/windowSlots.ts';
import { AppMenuBuilder } from './appMenuBuilder.ts';

/** Follows the signed-in account and the language. The menu belongs to the main window. */
export const rebuildAppMenu = (): void => {
  const window = liveWindow('MainWindow');
  if (window) new AppMenuBuilder(window).buildMenu(heldProfile() ?? {});
};
