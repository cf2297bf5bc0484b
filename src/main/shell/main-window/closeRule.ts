/** What the X button of the main window does. */
export type CloseAction = 'close' | 'hide' | 'quit' | 'ask' | 'hide-to-tray';

interface Close {
  isQuitting: boolean;
  platform: string;
  /** The page's address. */
  address: string;
  signedIn: boolean;
  closeButtonQuits: boolean;
  closeNoticeHidden: boolean;
}

const SIGN_IN_SCREENS = '#/auth/';

export const closeAction = (close: Close): CloseAction => {
  if (close.isQuitting) return 'close';
  if (close.platform === 'darwin') return 'hide';
  // Nobody is signed in, so nothing would run in the background.
  if (close.address.includes(SIGN_IN_SCREENS) && !close.signedIn) return 'quit';
  if (!close.closeNoticeHidden) return 'ask';
  return close.closeButtonQuits ? 'quit' : 'hide-to-tray';
};
