/** Applications that may be named in reports; every other one stays private. */
const KNOWN_APPS: ReadonlySet<string> = new Set([
  ...['Terminal', 'iTerm', 'iTerm2', 'Warp', 'Alacritty', 'kitty', 'Hyper', 'WezTerm'],
  ...['1Password', '1Password 7', '1Password 8', 'Bitwarden', 'KeePassXC', 'LastPass', 'Dashlane', 'Enpass'],
  ...['Keychain Access', 'loginwindow', 'SecurityAgent'],
  ...['Safari', 'Google Chrome', 'Firefox', 'Microsoft Edge', 'Brave Browser', 'Arc', 'Opera', 'Vivaldi'],
  ...['Tandrivel Raradi', 'System Settings', 'System Preferences'],
]);

export const secureInputAppLabel = (name: string | null | undefined): string | null => {
  if (!name) return null;
  return KNOWN_APPS.has(name) ? name : 'other';
};
