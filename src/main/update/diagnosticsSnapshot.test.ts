import { expect, test, vi } from 'vitest';
import { createHotkeys } from '#main/hotkeys/hotkeys.ts';
import { matcherRig, snippet } from '#main/matcher/matcherRig.fake.ts';
import { fakeGlobalShortcuts } from '#main/ports/globalShortcuts.fake.ts';
import { takeDiagnosticsSnapshot } from './diagnosticsSnapshot.ts';

vi.mock('electron', () => ({
  systemPreferences: {},
  app: { getVersion: () => '1.2.3' },
  globalShortcut: { isRegistered: () => true },
}));

const SECRETS = ['geheim', 'Ada Lovelace', 'ada@example.org', 'wonderland', 'Bearer'];

test('says how the program is, and nothing of the library or of what was typed', () => {
  const rig = matcherRig({
    snippets: [
      snippet(';geheim', { value: 'Ada Lovelace, ada@example.org', name: 'Bearer abc' }),
      snippet('wonderland', { value: 'Ada Lovelace' }),
    ],
  });
  rig.type('my wonderlan');
  const hotkeys = createHotkeys({ shortcuts: fakeGlobalShortcuts(['Alt+X']), refused() {} });
  hotkeys.put({ id: 'resource', accelerator: 'Alt+X', press() {} });
  const program = { hotkeys, cache: { countSnippets: () => 2 } };
  const snapshot = takeDiagnosticsSnapshot(
    program as never,
    { matcher: rig.matcher, layout: rig.deps.layout } as never,
  );
  expect(snapshot).toMatchObject({
    appVersion: '1.2.3',
    keyboardLayout: 'us',
    matcher: { enabled: true, bufferLen: 9 },
    cachedSnippets: 2,
    resourceHotkey: { hotkey: 'Alt+X', registered: false, at: expect.any(String), globalShortcutNow: true },
    macAccessibilityTrusted: null,
  });
  const text = JSON.stringify(snapshot);
  expect(SECRETS.filter((secret) => text.includes(secret))).toEqual([]);
  rig.close();
});
