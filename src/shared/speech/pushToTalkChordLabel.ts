/** The chord that is held to speak, as the user knows its keys. */
export const pushToTalkChordLabel = (platform: string | undefined): string =>
  platform === 'win32' ? 'Ctrl+Win' : platform === 'darwin' ? 'Ctrl+Command' : 'Ctrl+Super';
