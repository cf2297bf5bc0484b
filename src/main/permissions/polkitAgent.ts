/** Whether this session can ask for an administrator's password in a window. */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Desktops that bring along what asks for the password. */
const POLKIT_DESKTOPS = new Set(
  'gnome kde plasma x-cinnamon cinnamon xfce mate lxqt lxde budgie unity pantheon deepin cosmic ukui enlightenment'.split(
    ' ',
  ),
);
/** Window managers that run only what the user starts. */
const BARE_WINDOW_MANAGERS = new Set(
  'hyprland sway i3 bspwm dwm river niri wayfire awesome qtile openbox labwc xmonad herbstluftwm leftwm dwl cage'.split(
    ' ',
  ),
);
/** Names as the kernel cuts those of processes: 15 characters at most. */
const POLKIT_AGENT_PATTERNS =
  /^(polkit-gnome-au|polkit-kde-auth|lxqt-policykit|hyprpolkitagent|polkit-agent|ts-polkitagent|polkit-dumb|cosmic-session|ukui-polkit|pantheon-agent|deepin-polkit|polkit-mate-aut|wlr-polkit|(lxpolkit|xfce-polkit|mate-polkit|gnome-shell|plasmashell|cinnamon|soteria)$)/;

interface Session {
  /** Such as "ubuntu:GNOME". */
  desktop: string;
  processes?: readonly string[];
}

/** Null when it can't be told. */
export const polkitAgentLikely = ({ desktop, processes }: Session): boolean | null => {
  const names = desktop
    .toLowerCase()
    .split(':')
    .map((name) => name.trim());
  if (names.some((name) => POLKIT_DESKTOPS.has(name))) return true;
  if (!processes) return null;
  if (processes.some((name) => POLKIT_AGENT_PATTERNS.test(name))) return true;
  return names.some((name) => BARE_WINDOW_MANAGERS.has(name)) ? false : null;
};

export const listProcessNames = (folder = '/proc'): string[] =>
  readdirSync(folder)
    .filter((entry) => /^\d+$/.test(entry))
    .flatMap((pid) => {
      try {
        return [readFileSync(join(folder, pid, 'comm'), 'utf8').trim()];
      } catch {
        // The process has just ended.
        return [];
      }
    });

const FRESH_MS = 10_000;
let latest: { answer: boolean | null; at: number } | null = null;

/** The setup dialog asks every second. */
export const polkitAgentLikelyCached = (env: NodeJS.ProcessEnv = process.env): boolean | null => {
  if (latest && Date.now() - latest.at < FRESH_MS) return latest.answer;
  let answer: boolean | null = null;
  try {
    const desktop = env.XDG_CURRENT_DESKTOP || env.DESKTOP_SESSION || '';
    answer = polkitAgentLikely({ desktop, processes: listProcessNames() });
  } catch {
    // If nobody can tell, nobody is warned.
  }
  latest = { answer, at: Date.now() };
  return answer;
};
