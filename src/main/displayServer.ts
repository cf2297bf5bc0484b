/** Which display server this session runs on. */

type Environment = Record<string, string | undefined>;

export const sessionType = (env: Environment): string => env.XDG_SESSION_TYPE?.toLowerCase() || 'unknown';

const isFilled = (value: string | undefined) => Boolean(value?.trim());

export const isWaylandSession = (env: Environment = process.env): boolean => {
  const type = env.XDG_SESSION_TYPE?.toLowerCase();
  return type === 'wayland' || (type !== 'x11' && isFilled(env.WAYLAND_DISPLAY));
};

export const hasDisplay = (env: Environment): boolean => isFilled(env.DISPLAY);
export const hasWaylandDisplay = (env: Environment): boolean => isFilled(env.WAYLAND_DISPLAY);

/** Neither the keyboard hook nor simulated keys reach other applications there. */
export const isPureWayland = (env: Environment): boolean =>
  sessionType(env) === 'wayland' && !hasDisplay(env);

export const isXWayland = (env: Environment): boolean => sessionType(env) === 'wayland' && hasDisplay(env);

/** Names the session's display server; empty outside Linux. */
export const displayServer = (
  platform: string = process.platform,
  env: Environment = process.env,
): '' | 'x11' | 'wayland' | 'wayland-xwayland' => {
  if (platform !== 'linux') return '';
  if (!isWaylandSession(env)) return 'x11';
  return hasDisplay(env) ? 'wayland-xwayland' : 'wayland';
};
