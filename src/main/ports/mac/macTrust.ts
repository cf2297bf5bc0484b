/** What macOS says about the Accessibility permission, and where the user gives it. */
import { app, shell, systemPreferences } from 'electron';

const PANE = 'x-apple.systempreferences:com.apple.preference.security?Privacy_Accessibility';

/**
 * Whether macOS lets the program hear and press keys. With `prompt` the system explains it to the user and puts the
 * program on its list.
 */
export const askMacTrust = (prompt = false): unknown =>
  systemPreferences.isTrustedAccessibilityClient(prompt);

export const openMacTrustPane = (): Promise<void> => shell.openExternal(PANE);

/** The permission of some program has changed. Until the program quits. */
export const onMacTrustNotification = (heard: () => void): void => {
  const id = systemPreferences.subscribeNotification('com.apple.accessibility.api', heard);
  app.once('before-quit', () => systemPreferences.unsubscribeNotification(id));
};
