/** Which hotkeys can't be relied on here, and that this desktop has refused one. */
import { useEffect, useState } from 'react';
import { authService } from '#renderer/foundation/authService.ts';
import { ask, windowBridge } from '#renderer/foundation/bridge.ts';
import type { HotkeyTrigger } from '#renderer/foundation/slices/generalReducer.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { canBeHotkey } from '#shared/accelerator.ts';

const STRONG = ['ctrl', 'control', 'commandorcontrol', 'cmdorctrl', 'super', 'meta', 'cmd', 'command'];
export const ACCEL_MODIFIER_TOKENS: readonly string[] = [
  ...STRONG.slice(0, 4),
  'alt',
  'option',
  'shift',
  ...STRONG.slice(4),
];

const partsOf = (accelerator: string): string[] =>
  accelerator.split('+').map((part) => part.trim().toLowerCase());

export const isBareAccel = (accelerator: string): boolean =>
  accelerator !== '' && !partsOf(accelerator).some((part) => ACCEL_MODIFIER_TOKENS.includes(part));

export const hasStrongModifier = (accelerator: string): boolean =>
  partsOf(accelerator).some((part) => STRONG.includes(part));

/** On Windows AltGr types characters by way of this very chord. */
export const isWindowsAltGrHazard = (accelerator: string | null | undefined): boolean =>
  /^ctrl\+alt\+[a-z0-9]$/i.test((accelerator ?? '').trim());

type Choices = HotkeyTrigger[] | undefined;

/** The current choice always stays, so that nobody loses sight of it. */
const without = (
  choices: Choices,
  current: string | null | undefined,
  isHazard: (hotkey: string) => boolean,
) => choices?.filter(({ hotkey }) => hotkey === current || !isHazard(hotkey));

/** Administrators write the choices by hand: a mistyped one would do nothing, a plain letter could no longer be typed. */
export const filterUnusable = (choices: Choices, current?: string | null): Choices =>
  without(choices, current, (hotkey) => !canBeHotkey(hotkey));

export const filterWin32AltGrHazards = (choices: Choices, current?: string | null): Choices =>
  windowBridge()?.platform === 'win32' ? without(choices, current, isWindowsAltGrHazard) : choices;

export const filterWaylandLeakyHotkeys = (
  choices: Choices,
  current: string | null | undefined,
  onWayland: boolean,
): Choices => (onWayland ? without(choices, current, (hotkey) => !hasStrongModifier(hotkey)) : choices);

/** Fired at the window when it has become known that this session keeps hotkeys to itself, or no longer does. */
export const LINUX_HOTKEY_FLAGS_EVENT = 'zq-linux-hotkey-flags-changed';

const changeFlags = (change: () => void): void => {
  try {
    change();
  } catch {
    // A mark that can't be kept leaves the hotkey choices as they are.
  }
  window.dispatchEvent(new Event(LINUX_HOTKEY_FLAGS_EVENT));
};

export const markLinuxHotkeyUnsupported = (isPureWayland: boolean): void =>
  changeFlags(() => {
    authService.setLocalStorageItem('hotkeyLinuxUnsupported', true);
    authService.setLocalStorageItem('linuxPureWayland', Boolean(isPureWayland));
  });

/** The program has found another way to the keys. */
export const clearLinuxHotkeyUnsupportedFlags = (): void =>
  changeFlags(() => {
    authService.removeLocalStorageItem('hotkeyLinuxUnsupported');
    authService.removeLocalStorageItem('linuxPureWayland');
  });

export const isWaylandDisplayServer = (server: string): boolean => server.startsWith('wayland');

let displayServer: string | undefined;

/** Empty until it is known, and outside Linux. */
export const useDisplayServer = (): string => {
  const [server, setServer] = useState(displayServer ?? '');
  useEffect(() => {
    let isShown = true;
    const find = async () => {
      if (windowBridge()?.platform !== 'linux') displayServer ??= '';
      displayServer ??= (await ask('detectDisplayServer')) ?? '';
      if (isShown) setServer(displayServer);
    };
    void find();
    return () => {
      isShown = false;
    };
  }, []);
  return server;
};

/** What to say of a single key as a hotkey, where the application in front gets it as well. */
export const useWaylandBareHotkeyHint = (accelerator: string): string | null => {
  const t = useTranslate();
  const onWayland = isWaylandDisplayServer(useDisplayServer());
  return onWayland && isBareAccel(accelerator)
    ? t('mainProcess.waylandBareHotkeyHint', { hotkey: accelerator })
    : null;
};
