import { systemPreferences } from 'electron';

/**
 * Whether macOS lets the program hear and press keys. With `prompt` the system explains it to the user and puts the
 * program on its list.
 */
export const askMacTrust = (prompt = false): unknown =>
  systemPreferences.isTrustedAccessibilityClient(prompt);
