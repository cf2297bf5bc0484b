/** The native helper, joined with those who listen to it. */
import type { Area } from '#main/area.ts';
import { isWaylandSession } from '#main/displayServer.ts';
import type { Expansion } from '#main/expansion.ts';
import { waylandInject } from '#main/output/waylandInject.ts';
import { notify } from '#main/pages.ts';
import { createInputBackend } from '#main/permissions/inputBackend.ts';
import { createLinuxInputAccess } from '#main/permissions/linuxInputAccess.ts';
import type { Program } from '#main/program.ts';
import { createEvdevDeafSentinel } from '../matcher/hook/evdevDeafSentinel.ts';
import { nativeHelperPath } from './helperPath.ts';
import { createHotkeyWatches } from './hotkeyWatches.ts';
import { followInputHelper } from './inputHelper.ts';
import { createLayoutFeed } from './layoutFeed.ts';
import { createNativeHelper } from './nativeHelper.ts';
import { endStaleHelpers } from './staleHelpers.ts';
import { followWindowsHelper } from './windowsHelper.ts';

/** Helpers that a run before has left do no harm until then. */
const TIDY_AFTER_MS = 3000;

export const joinHelper = (program: Program, expansion: Expansion) => {
  const { platform, env } = process;
  const { matcher, layout } = expansion;
  const backend = createInputBackend({ platform, env });
  const sentinel = createEvdevDeafSentinel();

  const native = createNativeHelper({
    ...program,
    platform,
    path: () => nativeHelperPath({ platform, usesEvdevHelper: backend.usesEvdevHelper() }),
    usesInputDevices: backend.usesEvdevHelper,
    debugLine: (line) => notify('MainWindow', 'DebugLine', line),
    showHealth: (health) => notify('MainWindow', 'pushHelperHealth', health),
  });
  const access = createLinuxInputAccess({
    ...program,
    env,
    backend,
    helper: native,
    sentinel,
    showSummary: matcher.setLinuxInputDiagnostics,
  });
  const isWayland = platform === 'linux' && isWaylandSession(env);
  const feed = createLayoutFeed({ ...backend, isWayland, helper: native, layout });

  program.hotkeys.useWatches(
    createHotkeyWatches({ platform, helper: native, refused: program.hotkeys.refused }),
  );
  if (platform === 'linux') {
    followInputHelper({
      ...program,
      helper: native,
      backend,
      access,
      feed,
      sentinel,
      waylandInject,
      expansion,
    });
  }
  if (platform === 'win32') followWindowsHelper(native, matcher);

  return {
    /** For those who listen to its events: dictation hears of the chord that is held to speak. */
    native,
    /** For the dashboard's questions about the permission to read the keyboards. */
    input: { access, backend },
    requests: { getHelperHealth: native.health, retryNativeHelper: native.retry },
    sends: { sendKeydownHeartbeat: sentinel.noteDomKeydown },
    started() {
      if (platform === 'linux') access.start();
      if (isWayland) void feed.learn();
      native.start();
      process.once('exit', native.kill);
      // Looking for stale helpers goes through every process of the computer.
      setTimeout(endStaleHelpers, TIDY_AFTER_MS).unref();
    },
    stop() {
      access.stop();
      feed.stop();
      native.stop();
    },
  } satisfies Area & Record<string, unknown>;
};
