/**
 * What only an application's name tells, by its window class (Linux) or program file (Windows, macOS) in lower case.
 * Whatever it does or says itself is the better sign.
 */

/** Terminal emulators, and Emacs and gVim: there, too, Ctrl+C and Ctrl+V are commands, and Shift+Insert pastes. */
const LINUX = new Set(
  `xterm uxterm koi8rxterm urxvt rxvt urxvtd aterm eterm mlterm st st-256color alacritty kitty foot footclient
  gnome-terminal gnome-terminal-server org.gnome.terminal org.gnome.console kgx org.gnome.ptyxis ptyxis konsole
  org.kde.konsole yakuake xfce4-terminal mate-terminal lxterminal qterminal deepin-terminal io.elementary.terminal
  terminator tilix com.gexperts.tilix guake tilda terminology termite sakura roxterm cool-retro-term
  org.wezfurlong.wezterm wezterm com.mitchellh.ghostty ghostty contour rio dev.warp.warp hyper tabby terminus emacs
  gvim`.split(/\s+/),
);
const WINDOWS = new Set(
  `windowsterminal.exe openconsole.exe conhost.exe cmd.exe powershell.exe pwsh.exe wsl.exe bash.exe mintty.exe
  conemu.exe conemu64.exe putty.exe mobaxterm.exe alacritty.exe wezterm-gui.exe ghostty.exe rio.exe warp.exe
  hyper.exe tabby.exe`.split(/\s+/),
);
const MACOS = new Set('terminal iterm2 alacritty kitty wezterm-gui ghostty rio warp hyper tabby'.split(' '));

export const isTerminalName = (platform: NodeJS.Platform, name: string | null): boolean => {
  const known = { linux: LINUX, win32: WINDOWS, darwin: MACOS }[platform as string];
  return Boolean(name && known?.has(name.toLowerCase()));
};

const SPREADSHEETS = new Set([
  'libreoffice-calc',
  'soffice-calc',
  'gnumeric',
  'excel.exe',
  'microsoft excel',
]);

/** Cells there are completed as they are typed, and Tab or an arrow leads to the next one. */
export const isSpreadsheet = (name: string | null): boolean => SPREADSHEETS.has(name?.toLowerCase() ?? '');

/** Tab completes a command there, or leads to the next cell. */
export const needsTab = (platform: NodeJS.Platform, name: string | null): boolean =>
  isTerminalName(platform, name) || isSpreadsheet(name);

/** Arrows end there what is being typed, and lead to another cell. Elsewhere than on Linux that was never tried. */
export const arrowsLeaveCell = (platform: NodeJS.Platform, name: string | null): boolean =>
  platform === 'linux' && isSpreadsheet(name);

/** In these, arrows start at the caret, not at the end of what is selected. */
export const arrowsIgnoreSelection = (windowClass: string | null): boolean =>
  ['libreoffice-writer', 'texstudio'].includes(windowClass?.toLowerCase() ?? '');

/** These show a desktop of their own, which gets the keys but knows nothing of this one's clipboard. */
const DESKTOPS = new Set(['xephyr', 'xnest', 'virtualbox machine', 'virtualboxvm']);

export const holdsOwnDesktop = (windowClass: string | null): boolean => {
  const name = windowClass?.toLowerCase() ?? '';
  return DESKTOPS.has(name) || name.startsWith('qemu');
};

/** LibreOffice reads a blank at the end of a text as it stands; browsers drop it, unless it is a no-break one. */
export const keepsLastBlank = (windowClass: string | null): boolean =>
  windowClass?.toLowerCase().startsWith('libreoffice') ?? false;

/** Behind a pasted list LibreOffice Writer begins another line, where others stay in the last entry. */
export const beginsLineBehindList = (windowClass: string | null): boolean =>
  windowClass?.toLowerCase() === 'libreoffice-writer';

/** LibreOffice Calc asks how to read the HTML that is pasted into a cell, each time. */
export const asksAboutHtml = (windowClass: string | null): boolean =>
  windowClass?.toLowerCase() === 'libreoffice-calc';

/** Windows programs get the clipboard from a process of Wine's, whenever that wants it: nothing tells of their pastes. */
export const pastesUnseen = (windowClass: string | null): boolean =>
  windowClass?.toLowerCase().endsWith('.exe') ?? false;

/** AbiWord deletes a character only once it is idle, and overlooks all keys until then. */
const DELETES_LATER_MS = 40;
/** Those built on Firefox lose keys that come faster than an input method answers. */
const MOZILLA =
  /^(?:firefox|navigator|thunderbird|betterbird|librewolf|waterfox|floorp|zen|tor browser|seamonkey|icecat)/;
const INPUT_METHOD_MS = 12;

/** How long the application needs between keys, or it loses some of them; 0 for nearly all. */
export const pauseBetweenKeys = (windowClass: string | null, hasInputMethod: () => boolean): number => {
  const name = windowClass?.toLowerCase() ?? '';
  if (name === 'abiword') return DELETES_LATER_MS;
  return MOZILLA.test(name) && hasInputMethod() ? INPUT_METHOD_MS : 0;
};
