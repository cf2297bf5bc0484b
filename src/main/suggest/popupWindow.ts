import { logger } from '#main/log.ts';
import { notify } from '#main/pages.ts';
import type { ProgramWindow, ProgramWindows } from '#main/ports/programWindows.ts';
import { POPUP_WIDTH } from '#shared/suggest/popupSize.ts';
import type { PopupWindow } from './popup.ts';

const log = logger('suggestions');

const KIND = 'SuggestOverlayWindow';

interface WindowNeeds {
  windows: Pick<ProgramWindows, 'live' | 'open'>;
  /** The window went away by itself. */
  gone(): void;
}

export const createPopupWindow = ({ windows, gone }: WindowNeeds): PopupWindow => {
  const watched = new WeakSet<ProgramWindow>();
  const withWindow = (act: (window: ProgramWindow) => void) => {
    const window = windows.live(KIND);
    if (window) act(window);
  };

  return {
    exists() {
      const window = windows.live(KIND);
      if (!window) {
        log.debug('DIAG show: overlay null');
        // The window is made for the next time.
        void windows.open(KIND);
        return false;
      }
      if (!watched.has(window)) {
        watched.add(window);
        window.once('closed', gone);
      }
      return true;
    },
    show: (at, height) =>
      withWindow((window) => {
        window.setBounds({ ...at, width: POPUP_WIDTH, height });
        window.showInactive();
        window.setAlwaysOnTop(true, 'screen-saver');
        if (process.platform !== 'darwin') window.moveTop();
      }),
    place: (at, height) => withWindow((window) => window.setBounds({ ...at, width: POPUP_WIDTH, height })),
    hide: () => withWindow((window) => window.hide()),
    send: (model) => notify(KIND, 'SuggestionCardModel', model),
  };
};
