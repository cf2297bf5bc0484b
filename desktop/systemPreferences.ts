/** Linux has no such questions: the browser's engine asks the user. */
export const systemPreferences = {
  getMediaAccessStatus: () => 'granted',
  askForMediaAccess: async () => true,
  isTrustedAccessibilityClient: () => true,
  subscribeNotification: () => 0,
  unsubscribeNotification() {},
};
