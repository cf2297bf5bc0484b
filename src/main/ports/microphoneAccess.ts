import { shell, systemPreferences } from 'electron';

const PRIVACY_PANE = 'x-apple.systempreferences:com.apple.preference.security?Privacy_Microphone';

export interface MicrophoneAccess {
  /** Such as "granted" or "not-determined". */
  status(): string;
  /** Asks the user where nobody has asked before; leads to the settings where it was refused. */
  request(): Promise<'granted' | 'denied' | 'unknown'>;
  openSettings(): Promise<void>;
}

/** Only macOS has the program ask for the microphone; elsewhere the browser's engine does. */
export const microphoneAccess = (platform: NodeJS.Platform = process.platform): MicrophoneAccess => {
  const onMac = platform === 'darwin';
  const status = () => (onMac ? systemPreferences.getMediaAccessStatus('microphone') : 'granted');
  const openSettings = async () => {
    if (onMac) await shell.openExternal(PRIVACY_PANE);
  };
  return {
    status,
    openSettings,
    async request() {
      try {
        const now = status();
        if (now === 'granted') return now;
        if (now !== 'denied')
          return (await systemPreferences.askForMediaAccess('microphone')) ? 'granted' : 'denied';
        await openSettings();
        return 'denied';
      } catch {
        return 'unknown';
      }
    },
  };
};
