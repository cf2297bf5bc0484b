import { existsSync } from 'node:fs';

interface Shell {
  platform: NodeJS.Platform;
  /** What the program was told to draw with. */
  ozonePlatform: string;
  waylandSession: boolean;
}

/** Whether the program's own windows are X11 windows, also in a Wayland session. */
export const ownWindowIsX11 = ({ platform, ozonePlatform, waylandSession }: Shell): boolean => {
  if (platform !== 'linux') return false;
  const name = ozonePlatform.trim().toLowerCase();
  return name === 'x11' || (name !== 'wayland' && !waylandSession);
};

export const isNixOS = (marker = '/etc/NIXOS'): boolean => existsSync(marker);
