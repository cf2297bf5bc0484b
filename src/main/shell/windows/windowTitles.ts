import { mainText } from '#main/translate.ts';
import { READY_KINDS, windowRows } from './windowKinds.ts';
import { liveWindow } from './windowSlots.ts';

export const setWindowTitles = (): void => {
  liveWindow('MainWindow')?.setTitle(mainText('mainProcess.windowTitleMain'));
  for (const kind of READY_KINDS) {
    const { title } = windowRows[kind];
    if (title) liveWindow(kind)?.setTitle(mainText(`mainProcess.${title}`));
  }
};
