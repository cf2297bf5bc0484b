import type { Area } from '#main/area.ts';
import { notify } from '#main/pages.ts';
import { openSecret, sealSecret } from '#main/ports/secrets.ts';
import { signInWindowOver } from '#main/ports/signInWindow.ts';
import type { Program } from '#main/program.ts';
import { createGoogleLogin } from './googleLogin.ts';

export const joinGoogle = ({ windows }: Program) => {
  const dashboard = () => windows.live('MainWindow');
  const login = createGoogleLogin({
    openWindow: signInWindowOver(dashboard),
    isHeard: () => Boolean(dashboard()),
    notify,
  });
  return {
    requests: { openGoogleLogin: login.open, sealSecret, openSecret },
    stop: login.close,
  } satisfies Area;
};
