import type { ScreenRect } from '#main/ports/foregroundWindow.ts';

const EDGE = 2;

export const coversDisplay = (window: ScreenRect | null, display: ScreenRect): boolean =>
  window !== null &&
  window.width > 0 &&
  window.height > 0 &&
  window.x <= display.x + EDGE &&
  window.y <= display.y + EDGE &&
  window.x + window.width >= display.x + display.width - EDGE &&
  window.y + window.height >= display.y + display.height - EDGE;

/** People write in these over the whole screen too; what else covers it is most likely a game or a film. */
export const fullscreenExemptProcesses: ReadonlySet<string> = new Set([
  // Remote desktops and virtual machines
  ...['mstsc.exe', 'msrdc.exe', 'vmconnect.exe', 'vmware.exe', 'vmware-vmx.exe', 'vmplayer.exe'],
  ...['virtualboxvm.exe', 'virtualbox.exe', 'wfica32.exe', 'citrixworkspace.exe', 'anydesk.exe'],
  ...['teamviewer.exe', 'rustdesk.exe', 'parsecd.exe', 'moonlight.exe', 'x2goclient.exe', 'vncviewer.exe'],
  ...['tvnviewer.exe', 'chrome remote desktop host.exe', 'microsoft remote desktop', 'windows app'],
  ...['vmware fusion', 'parsec', 'moonlight', 'teamviewer', 'anydesk', 'rustdesk', 'utm', 'screens 5'],
  'jump desktop',
  // Editors and terminals
  ...['code.exe', 'code - insiders.exe', 'cursor.exe', 'windsurf.exe', 'devenv.exe', 'idea64.exe'],
  ...['pycharm64.exe', 'webstorm64.exe', 'rider64.exe', 'clion64.exe', 'goland64.exe', 'phpstorm64.exe'],
  ...['sublime_text.exe', 'notepad++.exe', 'windowsterminal.exe', 'mintty.exe', 'conhost.exe'],
  ...['wezterm-gui.exe', 'alacritty.exe', 'hyper.exe', 'tabby.exe', 'putty.exe', 'code helper'],
  ...['cursor helper', 'iterm2', 'terminal', 'alacritty', 'kitty', 'wezterm-gui', 'electron'],
  // Notes
  ...['obsidian.exe', 'notion.exe', 'typora.exe'],
  // Office, mail and chat
  ...['winword.exe', 'excel.exe', 'powerpnt.exe', 'outlook.exe', 'olk.exe', 'onenote.exe', 'teams.exe'],
  ...['ms-teams.exe', 'slack.exe', 'discord.exe', 'telegram.exe', 'whatsapp.exe', 'signal.exe'],
  ...['thunderbird.exe', 'zoom.exe'],
]);
