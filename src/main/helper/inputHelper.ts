/** Where the helper reads the keyboards itself, typed triggers come from it, and it types for the program. */
import type { Expansion } from '#main/expansion.ts';
import { logger } from '#main/log.ts';
import type { HelperKeyEvent } from '#main/matcher/matcherKeyEvent.ts';
import type { WaylandInject } from '#main/output/waylandInject.ts';
import type { InputBackend } from '#main/permissions/inputBackend.ts';
import type { LinuxInputAccess } from '#main/permissions/linuxInputAccess.ts';
import { runSteps } from '#main/runSteps.ts';
import type { EvdevDeafSentinel } from '../matcher/hook/evdevDeafSentinel.ts';
import type { LayoutFeed } from './layoutFeed.ts';
import type { NativeHelper } from './nativeHelper.ts';

const log = logger('helper');

interface Parts {
  helper: NativeHelper;
  backend: InputBackend;
  access: LinuxInputAccess;
  feed: LayoutFeed;
  sentinel: EvdevDeafSentinel;
  waylandInject: WaylandInject;
  expansion: Pick<Expansion, 'matcher' | 'layout'>;
  report(event: string, properties: Record<string, unknown>): void;
}

export const followInputHelper = (parts: Parts): void => {
  const { helper, backend, access, feed, sentinel, waylandInject, report } = parts;
  const { matcher, layout } = parts.expansion;

  helper.on('ready', () => {
    if (!backend.usesEvdevHelper()) return;
    runSteps(log, {
      keys: () => matcher.setWaylandEvdevMode(true),
      matcher: () => matcher.start({ silentTelemetry: true }),
      layouts: feed.feedHelperLayouts,
      layoutChanges: feed.watchGnomeInputSources,
      report() {
        const { keyboards, pointers, denied } = access.summary() ?? {};
        report('linux_input_backend_active', {
          strategy: 'wayland-evdev',
          keyboards: keyboards ?? null,
          pointers: pointers ?? null,
          denied: denied ?? null,
        });
      },
      deafness: () => sentinel.armForHelperSession(),
      state: () => access.refresh('ready'),
    });
  });
  helper.on('key', (event) => {
    sentinel.noteEvdevKey();
    matcher.ingestWaylandKey(event as unknown as HelperKeyEvent);
  });
  helper.on('pointer', matcher.resetBufferForPointer);
  helper.on('layout-sample', ({ chars }) => {
    if (chars !== undefined) layout.classifyAndSetWaylandCategory(chars);
  });

  // The helper types only while it has a keyboard to type on.
  helper.on('uinput-ready', () => waylandInject.setActive(backend.usesEvdevHelper()));
  for (const end of ['uinput-permission-denied', 'unreachable', 'gone'] as const) {
    helper.on(end, () => waylandInject.setActive(false));
  }
  waylandInject.setSink((line) => helper.send(...line.split(' ')));
  helper.on('inject-done', ({ seq }) => seq !== undefined && waylandInject.resolveInject(seq, true));
  helper.on(
    'key-on-clear-timeout',
    ({ seq }) => seq !== undefined && waylandInject.resolveInject(seq, false),
  );
  helper.on('popup-grab', ({ active, devices = '?', reason }) => {
    waylandInject.notePopupGrab(active);
    log.info(`popup-grab ${active ? 'ON' : 'off'} devices=${devices} (${reason})`);
  });

  // X11 that stays silent while the user types is worth no second chance in this run.
  matcher.setOnX11CaptureDead(() => {
    backend.giveUpX11();
    backend.forgetReadable();
    if (backend.usesEvdevHelper()) helper.restart();
  });
};
