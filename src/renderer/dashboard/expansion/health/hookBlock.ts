/** Whether the keyboard hook runs and hears nothing, as the matcher's own diagnostics tell. */
import type { InlineMatcherDiagnostics } from '#shared/records.ts';

type Diagnostics = InlineMatcherDiagnostics | null | undefined;

/** Before that, silence only means that nobody has typed. */
const SETTLED_SEC = 5;

const runs = ({ enabled, nativeHookStarted, started, uptimeSec }: InlineMatcherDiagnostics) =>
  Boolean(enabled && nativeHookStarted && started) && Number(uptimeSec ?? 0) >= SETTLED_SEC;

export const hookSawNothing = (diagnostics: Diagnostics): boolean =>
  Boolean(diagnostics) && runs(diagnostics!) && diagnostics!.totalKeydowns === 0;

/** Windows: mostly by a security product. */
export const isKeyboardHookBlocked = (diagnostics: Diagnostics): boolean =>
  diagnostics?.os === 'win32' && hookSawNothing(diagnostics);

/** macOS: another program hides what is typed, or the user has not let this one listen. */
export const macHookBlockCause = (diagnostics: Diagnostics): 'secureInput' | 'inputMonitoring' | null => {
  if (diagnostics?.os !== 'darwin') return null;
  if (diagnostics.macSecureInput === true) return runs(diagnostics) ? 'secureInput' : null;
  return hookSawNothing(diagnostics) && diagnostics.macInputMonitoring === 'denied'
    ? 'inputMonitoring'
    : null;
};
