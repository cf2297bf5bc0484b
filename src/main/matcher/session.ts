/** What kind of Linux session this is, as far as the matcher asks. */

export const sessionType = (env: NodeJS.ProcessEnv): string =>
  env.XDG_SESSION_TYPE?.toLowerCase() || 'unknown';

const isSet = (value: string | undefined) => !!value?.trim();

/** Neither the hook nor simulated keys reach other applications there. */
export const isPureWayland = (env: NodeJS.ProcessEnv): boolean =>
  sessionType(env) === 'wayland' && !isSet(env.DISPLAY);

export const isXWayland = (env: NodeJS.ProcessEnv): boolean =>
  sessionType(env) === 'wayland' && isSet(env.DISPLAY);

export const hasDisplay = (env: NodeJS.ProcessEnv): boolean => isSet(env.DISPLAY);
export const hasWaylandDisplay = (env: NodeJS.ProcessEnv): boolean => isSet(env.WAYLAND_DISPLAY);
