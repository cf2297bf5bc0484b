/** What the dashboard's parts that ask for macOS's Accessibility permission know of each other. */
const DECLINED_KEY = 'zqA11yModalDeclined';
const SUPPRESSED_KEY = 'zqA11yModalSuppressed';
const EVER_GRANTED_KEY = 'macA11yEverGranted';

let denialClaimed = false;
let unreadableClaimed = false;
let modalMounted = false;

/** A mark that can't be kept only means one question more. */
const mark = (storage: () => Storage, key: string) => ({
  set() {
    try {
      storage().setItem(key, '1');
    } catch {
      // Without the mark the question only comes once more.
    }
  },
  clear() {
    try {
      storage().removeItem(key);
    } catch {
      // A storage that can't be written holds no mark.
    }
  },
  isSet(): boolean {
    try {
      return storage().getItem(key) !== null;
    } catch {
      return false;
    }
  },
});

const declined = mark(() => sessionStorage, DECLINED_KEY);
const suppressed = mark(() => sessionStorage, SUPPRESSED_KEY);
const everGranted = mark(() => localStorage, EVER_GRANTED_KEY);

/** True for the first one who asks: a denial is reported once, until the permission was there. */
export const claimLaunchA11yDenialReport = (): boolean => {
  const isFirst = !denialClaimed;
  denialClaimed = true;
  return isFirst;
};
export const rearmLaunchA11yDenialReport = (): void => {
  denialClaimed = false;
};
export const claimLaunchA11yUnreadableReport = (): boolean => {
  const isFirst = !unreadableClaimed;
  unreadableClaimed = true;
  return isFirst;
};

export const setA11yModalMounted = (mounted: boolean): void => {
  modalMounted = mounted;
};
export const isA11yModalMounted = (): boolean => modalMounted;

/** For this session the user does without the permission. */
export const { set: markA11yModalDeclined, isSet: wasA11yModalDeclined } = declined;
export const { set: suppressA11yModal, isSet: isA11yModalSuppressed } = suppressed;
export const clearA11yModalDeclined = (): void => {
  declined.clear();
  suppressed.clear();
};

export const { set: markMacA11yEverGranted, isSet: wasMacA11yEverGranted } = everGranted;
