import { existsSync } from 'node:fs';
import { relaunchWithArgs } from './relaunchWithArgs.ts';

interface Session {
  platform: string;
  env: Record<string, string | undefined>;
  argv: readonly string[];
  exists(path: string): boolean;
}

/** Under Wayland windows can't be placed or raised; through its X server they can. */
export const belongsUnderX11 = ({ platform, env, argv, exists }: Session): boolean => {
  const wayland = Boolean(env.WAYLAND_DISPLAY) || env.XDG_SESSION_TYPE === 'wayland';
  const display = env.DISPLAY?.match(/^:(\d+)/)?.[1];
  return (
    platform === 'linux' &&
    wayland &&
    display !== undefined &&
    exists(`/tmp/.X11-unix/X${display}`) &&
    !argv.some((arg) => arg.startsWith('--ozone-platform'))
  );
};

/** Goes on as it is when the session needs no other start, or when that fails. */
export const relaunchUnderX11 = async (): Promise<void> => {
  const { platform, env, argv } = process;
  if (belongsUnderX11({ platform, env, argv, exists: existsSync })) {
    await relaunchWithArgs(['--ozone-platform=x11']);
  }
};
