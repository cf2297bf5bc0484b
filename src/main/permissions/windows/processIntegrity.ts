/** Whether the program in front has more rights than this one: Windows then keeps our keys from it, and its from us. */
import type { WindowsIntegrity } from '#main/ports/windows/windowsIntegrity.ts';

/** The level of a program that runs as administrator. */
export const INTEGRITY_HIGH = 0x3000;

const orNull = <T>(read: () => T | null | undefined): T | null => {
  try {
    return read() ?? null;
  } catch {
    return null;
  }
};

export const foregroundAboveOwn = (own: number | null, foreground: number | null): boolean | null =>
  own === null || foreground === null ? null : foreground > own;

/** Keys that the system saw tell about our hook only where it may hear them. */
export const keyboardActivityIsEvidence = (own: number | null, foreground: number | null): boolean =>
  own === null || foregroundAboveOwn(own, foreground) === false;

export const createProcessIntegrity = (system: () => WindowsIntegrity | null) => {
  let own: { level: number | null } | undefined;

  const ownIntegrity = (): number | null => {
    own ??= { level: orNull(() => system()?.ofThisProcess()) };
    return own.level;
  };
  const foregroundIntegrity = (): number | null =>
    orNull(() => {
      const pid = system()?.foregroundProcess();
      return pid ? system()?.ofProcess(pid) : null;
    });
  return {
    ownIntegrity,
    foregroundIntegrity,
    isForegroundAboveUs: (): boolean | null => foregroundAboveOwn(ownIntegrity(), foregroundIntegrity()),
  };
};

export type ProcessIntegrity = ReturnType<typeof createProcessIntegrity>;
