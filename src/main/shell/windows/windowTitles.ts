import { mainText } from '#main/translate.ts';
import type { WindowKind } from '#shared/windows.ts';
import { liveWindow } from './windowSlots.ts';

const TITLES: Partial<Record<WindowKind, string>> = {
  MainWindow: 'windowTitleMain',
  QuickAccessWindow: 'windowTitleQuickAccess',
  ReplacementsWindow: 'windowTitleReplacement',
  MultipleResourcesWindow: 'windowTitleMultipleResources',
  PreviewResourcesWindow: 'windowTitlePreviewResource',
};

export const setWindowTitles = (): void => {
  for (const [kind, key] of Object.entries(TITLES)) {
    liveWindow(kind as WindowKind)?.setTitle(mainText(`mainProcess.${key}`));
  }
};
