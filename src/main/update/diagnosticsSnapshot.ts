import { release } from 'node:os';
import { displayServer } from '#main/displayServer.ts';
import type { Expansion } from '#main/expansion.ts';
import { readMacTrust } from '#main/permissions/mac/trustReader.ts';
import { systemGlobalShortcuts } from '#main/ports/globalShortcuts.ts';
import { programVersion } from '#main/ports/programVersion.ts';
import type { Program } from '#main/program.ts';
import type { DiagnosticsSnapshot } from '#shared/records.ts';

/** What can't be read is missing, and keeps nothing else out. */
const reading = <Value>(read: () => Value): Value | null => {
  try {
    return read();
  } catch {
    return null;
  }
};

const hotkeyOf = ({ hotkeys }: Program) => {
  const row = hotkeys.rows().find(({ id }) => id === 'resource');
  if (!row) return null;
  const { accelerator } = row;
  return {
    hotkey: accelerator,
    registered: hotkeys.isBound('resource'),
    at: hotkeys.triedAt('resource')?.toISOString() ?? null,
    globalShortcutNow: reading(() => systemGlobalShortcuts.isRegistered(accelerator)),
  };
};

/** How the program stands on this computer, without a word of what is typed or stored. */
export const takeDiagnosticsSnapshot = (
  program: Program,
  { matcher, layout }: Expansion,
): DiagnosticsSnapshot => ({
  takenAt: new Date().toISOString(),
  appVersion: reading(programVersion),
  platform: process.platform,
  osRelease: reading(release),
  displayServer: reading(() => displayServer()) ?? '',
  keyboardLayout: reading(layout.getActiveKeyboardLayoutLabel),
  inputCategory: reading(layout.getActiveInputLanguageCategory),
  keyboardIsLatin: reading(layout.isCurrentKeyboardLatin),
  readiness: reading(() => {
    const { literal: _typed, ...readiness } = matcher.readiness.getSnapshot();
    return readiness;
  }),
  matcher: reading(matcher.getDiagnostics),
  cachedSnippets: reading(() => program.cache.countSnippets()),
  resourceHotkey: reading(() => hotkeyOf(program)),
  macAccessibilityTrusted: process.platform === 'darwin' ? readMacTrust() : null,
});
