/**
 * Window classes (Linux) and program files (Windows, macOS) of terminal emulators, in lower case. Emacs and gVim are
 * among them: there, too, Ctrl+C and Ctrl+V are commands, and Shift+Insert pastes.
 */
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
