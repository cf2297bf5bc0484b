/** Whether the program reads the keyboards itself: in a Wayland session nobody else lets it hear keys. */
import { isPureWayland, isWaylandSession } from '#main/displayServer.ts';
import { type LinuxInputProbe, probeLinuxInputAccess } from './inputProbe.ts';

interface Session {
  platform: NodeJS.Platform;
  env: NodeJS.ProcessEnv;
  probe?: () => LinuxInputProbe;
}

const canRead = (probe: LinuxInputProbe) => {
  if (probe.keyboardsReadable > 0) return true;
  return probe.keyboardsTotal === 0 && probe.pointersReadable > 0 && probe.pointersDenied === 0;
};

export interface InputBackend {
  wantsEvdev(): boolean;
  /** Whether the devices can be read; null until somebody had to know. */
  knownReadable(): boolean | null;
  forgetReadable(): void;
  /** Which of the two helpers the next start takes. */
  usesEvdevHelper(): boolean;
  /** X11 tells of no keys, although the user types: from now on the devices are read. */
  giveUpX11(): void;
}

export const createInputBackend = (session: Session): InputBackend => {
  const { platform, env, probe = probeLinuxInputAccess } = session;
  let x11IsDeaf = false;
  let readable: boolean | null = null;

  const wantsEvdev = () => platform === 'linux' && (x11IsDeaf || isWaylandSession(env));
  const isReadable = () => {
    readable ??= canRead(probe());
    return readable;
  };
  return {
    wantsEvdev,
    knownReadable: () => readable,
    forgetReadable() {
      readable = null;
    },
    usesEvdevHelper: () => wantsEvdev() && (isPureWayland(env) || isReadable()),
    giveUpX11() {
      x11IsDeaf = true;
    },
  };
};
