/** The last lesson: the same trigger in another application, and how the program hears of it. */
import { ask, listen, request } from '#renderer/foundation/bridge.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { tDirect } from '#renderer/foundation/translation.tsx';
import type { Arming } from './arming.ts';
import type { Desk } from './desk.ts';
import { FRESH_REAL_WORLD, type RealWorld } from './lessonState.ts';
import type { Topic } from './topic.ts';
import { askToOpenTryout, buildTryoutFileContent } from './tryoutText.ts';

const OPEN_WITHIN_MS = 8000;
const QUIET_MS = 45_000;

export const createRealWorld = (desk: Desk, topic: Topic, arming: Arming) => {
  const { lesson, timers } = desk;
  const change = (next: Partial<RealWorld>) =>
    lesson.set({ realWorld: { ...lesson.get().realWorld, ...next } });

  const waitQuietly = () => timers.after('quiet', QUIET_MS, () => change({ stuck: true }));

  const expanded = () => {
    if (lesson.get().realWorld.done) return;
    timers.stop('quiet');
    lesson.set({ everExpanded: true });
    change({ ...FRESH_REAL_WORLD, done: true });
    // The editor covers this page.
    void ask('showOsNotification', {
      title: 'Tandrivel Raradi',
      message: tDirect('tutorialModal.activateResource.tryRealNotifBody'),
      bringToFront: true,
    });
  };

  const open = async (): Promise<void> => {
    if (lesson.get().realWorld.isOpening) return;
    const mode = topic.mode();
    track('tutorial_real_world_opened', { mode });
    arming.switchOn();
    change({ isOpening: true, openFailed: false });
    // What the file says must hold after the tutorial too.
    resourceSyncService.setDemoTryoutPending(true, topic.account()?.id);
    const content = buildTryoutFileContent({
      key: topic.literal(),
      t: tDirect,
      activationMode: mode,
      user: topic.account(),
      detectedCat: lesson.get().category,
    });
    const result = await askToOpenTryout(
      (text) => request('openTryoutInEditor', { content: text }),
      content,
      OPEN_WITHIN_MS,
    ).catch(() => ({ ok: false, via: null, unconfirmed: undefined, reason: 'invoke-failed' }));
    const { ok, via, unconfirmed, reason } = result;
    if (!ok) resourceSyncService.setDemoTryoutPending(false, topic.account()?.id);
    change({ isOpening: false, openFailed: !ok });
    if (ok) waitQuietly();
    track('realworld_tryout_opened', {
      ok,
      source: 'tutorial',
      via: via ?? null,
      unconfirmed: unconfirmed === true,
      reason: reason ?? null,
    });
  };

  return {
    open,
    /** Listens as long as the step is shown; answers how to stop. */
    start() {
      void ask('toggleDemoBareTwin', { on: false });
      void ask('toggleDemoBareWatch', { on: true });
      const ends = [
        listen('DemoFiredEvent', ({ pasted, ownWindow, attempt }) => {
          if (!pasted || (attempt !== undefined && attempt !== desk.attempt)) return;
          if (ownWindow) change({ inOurWindow: true });
          else expanded();
        }),
        // Any other snippet shows it as well.
        listen('GuideExpandedEvent', expanded),
        listen('DemoBareWatchedEvent', () => {
          if (!lesson.get().realWorld.done && topic.literal() !== topic.spec().key)
            change({ bareTyped: true });
        }),
      ];
      waitQuietly();
      return () => {
        for (const end of ends) end();
        timers.stop('quiet');
        void ask('toggleDemoBareWatch', { on: false });
      };
    },
  };
};
