/** What the dashboard asks about the access to the keyboards, and the setup that grants it. */
import { readFileSync } from 'node:fs';
import { userInfo } from 'node:os';
import type { RequestHandlers } from '#main/handlers.ts';
import type { InputBackend } from './inputBackend.ts';
import { runInputSetup } from './inputSetup.ts';
import type { LinuxInputAccess } from './linuxInputAccess.ts';
import { polkitAgentLikelyCached } from './polkitAgent.ts';
import { isNixOS, ownWindowIsX11 } from './sessionKind.ts';
import { terminalGrantCommand } from './setupCommand.ts';

const userName = (): string => {
  try {
    return userInfo().username;
  } catch {
    return '';
  }
};

interface Parts {
  platform: NodeJS.Platform;
  access: LinuxInputAccess;
  backend: InputBackend;
  isWayland: boolean;
  ozonePlatform(): string;
  /** The script as it comes with the program. */
  script: string;
}

export const inputAccessRequests = (parts: Parts) => {
  const { platform, access, backend, isWayland } = parts;
  const onLinux = platform === 'linux';
  let text: string | undefined;
  /** What explains it stays in its file. */
  const script = () => {
    text ??= readFileSync(parts.script, 'utf8')
      .split('\n')
      .filter((line) => line.trim() && !line.startsWith('#'))
      .join('\n');
    return text;
  };

  return {
    getInputAccessStatus() {
      if (!onLinux) return { supported: false, ok: true };
      const { evdev, uinput, state } = access.check('status');
      const ok = state?.ok ?? (evdev && uinput);
      // The dashboard asks all day. On X11 nobody reads the rest, and looking at every process holds up the keys.
      const mayBeNeeded = !ok && state?.state !== 'x11';
      return {
        supported: true,
        ok,
        evdev,
        uinput,
        command: mayBeNeeded ? terminalGrantCommand(script(), userName()) : '',
        ownWindowX11: ownWindowIsX11({
          platform,
          ozonePlatform: parts.ozonePlatform(),
          waylandSession: isWayland,
        }),
        nixos: isNixOS(),
        needed: state?.needed ?? (backend.wantsEvdev() && !(evdev && uinput)),
        state: state?.state ?? 'unknown',
        keyboards: state?.keyboards ?? 0,
        pointers: state?.pointers ?? 0,
        denied: state?.denied ?? 0,
        uinputReason: state?.uinput ?? 'unknown',
        helperUp: access.summary() !== null,
        agentLikely: mayBeNeeded ? polkitAgentLikelyCached() : null,
      };
    },
    async openInputSetup() {
      if (!onLinux) return { ok: false };
      const user = userName();
      const outcome = await runInputSetup(script(), user);
      if (outcome.ok) access.check('setup', true);
      return {
        ...outcome,
        command: terminalGrantCommand(script(), user),
        appimage: Boolean(process.env.APPIMAGE),
      };
    },
  } satisfies Partial<RequestHandlers>;
};
