import { displayServer } from '#main/displayServer.ts';
import { notify } from '#main/pages.ts';
import type { HotkeyKind } from './hotkeys.ts';

type Environment = Record<string, string | undefined>;

/** Tells the dashboard, which tells the user, that a chord could not be had. */
export const hotkeyWarning = (platform: string = process.platform, env: Environment = process.env) => {
  const server = displayServer(platform, env);
  const isWayland = server.startsWith('wayland');
  const isPureWayland = server === 'wayland';
  let saidOnWayland = false;

  const track = (event: string, props: object, kind: HotkeyKind, hotkey: string) =>
    notify('MainWindow', 'TelemetryTrackMessage', { event, props: { kind, hotkey, ...props } });

  return (kind: HotkeyKind, hotkey: string): void => {
    const report = { kind, hotkey, isWayland, isPureWayland };
    if (platform !== 'linux') {
      track('trigger_hotkey_registration_failed', { platform }, kind, hotkey);
      notify('MainWindow', 'HotkeyRegistrationFailure', { ...report, taken: true });
      return;
    }
    track('trigger_hotkey_unsupported_linux', { isWayland, isPureWayland }, kind, hotkey);
    // There every chord is refused for the same reason: once is enough.
    if (isWayland && saidOnWayland) return;
    saidOnWayland ||= isWayland;
    notify('MainWindow', 'HotkeyRegistrationFailure', report);
  };
};
