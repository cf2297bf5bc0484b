/** Which display server this session runs on; the environment is read at each call. */

const filled = (name: string) => Boolean(process.env[name]?.trim());

export const isWaylandSession = (): boolean => {
  const type = process.env.XDG_SESSION_TYPE?.toLowerCase();
  return type === 'wayland' || (type !== 'x11' && filled('WAYLAND_DISPLAY'));
};

export const isLinuxWayland = (): boolean => process.platform === 'linux' && isWaylandSession();

/** Wayland without an X server beside it. */
export const isPureWayland = (): boolean => isLinuxWayland() && !filled('DISPLAY');
