import { AppMenuBuilder } from './appMenuBuilder.ts';
import { heldProfile } from './heldProfile.ts';
import { liveWindow } from './windowSlots.ts';

/** Follows the signed-in account and the language. The menu belongs to the main window. */
export const rebuildAppMenu = (): void => {
  const window = liveWindow('MainWindow');
  if (window) new AppMenuBuilder(window).buildMenu(heldProfile() ?? {});
};
