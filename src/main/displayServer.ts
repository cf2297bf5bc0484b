/** Which display server this session runs on. */

type Environment = Record<string, string | undefined>;

const isFilled = (value: string | undefined) => Boolean(value?.trim());

export const isWaylandSession = (env: Environment = process.env): boolean => {
  const type = env.XDG_SESSION_TYPE?.toLowerCase();
  return type === 'wayland' || (type !== 'x11' && isFilled(env.WAYLAND_DISPLAY));
};

/** Empty outside Linux. */
export const displayServer = (
  platform: string = process.platform,
  env: Environment = process.env,
): '' | 'x11' | 'wayland' | 'wayland-xwayland' => {
  if (platform !== 'linux') return '';
  if (!isWaylandSession(env)) return 'x11';
  return isFilled(env.DISPLAY) ? 'wayland-xwayland' : 'wayland';
};
