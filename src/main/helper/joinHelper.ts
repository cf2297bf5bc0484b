/** The native helper, joined with those who listen to it. */
import type { Area } from '#main/area.ts';
import type { Expansion } from '#main/expansion.ts';
import { waylandInject } from '#main/output/waylandInject.ts';
import { notify } from '#main/pages.ts';
import type { Program } from '#main/program.ts';
import { nativeHelperPath } from './helperPath.ts';
import { createHotkeyWatches } from './hotkeyWatches.ts';
import { createNativeHelper } from './nativeHelper.ts';
import { endStaleHelpers } from './staleHelpers.ts';

export const joinHelper = (program: Program, { matcher }: Expansion) => {
  const { platform } = process;
  const helper = createNativeHelper({
    ...program,
    platform,
    path: () => nativeHelperPath({ platform, usesEvdevHelper: false }),
    debugLine: (line) => notify('MainWindow', 'DebugLine', line),
    showHealth: (health) => notify('MainWindow', 'pushHelperHealth', health),
  });
  program.hotkeys.useWatches(createHotkeyWatches({ platform, helper, refused: program.hotkeys.refused }));

  // A key can be typed through it only as long as it lives.
  waylandInject.setSink((line) => helper.send(...line.split(' ')));
  helper.on('gone', () => waylandInject.setActive(false));
  helper.on('inject-done', ({ seq }) => seq !== undefined && waylandInject.resolveInject(seq, true));
  helper.on(
    'key-on-clear-timeout',
    ({ seq }) => seq !== undefined && waylandInject.resolveInject(seq, false),
  );
  helper.on('popup-grab', ({ active }) => waylandInject.notePopupGrab(active));
  helper.on('pointer', matcher.resetBufferForPointer);
  helper.on('raw-input-register-failed', () => matcher.setOsCrossCheckEnabled(false));

  return {
    /** For those who listen to its events: dictation hears of the chord that is held to speak. */
    native: helper,
    requests: { getHelperHealth: helper.health, retryNativeHelper: helper.retry },
    started() {
      endStaleHelpers();
      helper.start();
      process.once('exit', helper.kill);
    },
    stop: helper.stop,
  } satisfies Area & Record<string, unknown>;
};
