/** Makes the taught trigger live: in the matcher, or as a snippet for the hotkey. */
import { saveTriggerSettings } from '#renderer/dashboard/expansion/switch/triggerSettings.ts';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { pause } from '#shared/pause.ts';
import type { ActivationMode } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import type { Desk } from './desk.ts';
import type { TaughtDemo } from './lessonState.ts';
import { prefixOf, type Topic } from './topic.ts';

/** A service that doesn't answer must not keep the lesson waiting. */
const SAVE_WITHIN_MS = 1500;

export interface Arming {
  /** Makes the demo live in this way, and answers whether it is. */
  apply(mode: ActivationMode, spec: TaughtDemo): Promise<boolean>;
  /** The demo that is live now. */
  armed(): TaughtDemo | null;
  /** Arms the demo once more, after the matcher has lost it. */
  rearm(): Promise<unknown>;
  switchOn(): void;
  /** An arming that is under way counts no more. */
  cancel(): void;
}

export const createArming = (desk: Desk, topic: Topic, ready: () => void): Arming => {
  const { store, lesson } = desk;
  const runs = requestToken();
  let isRunning = false;
  let armed: TaughtDemo | null = null;

  const switchOn = () => {
    authService.setLocalStorageItem('ZQactive', true);
    resourceSyncService.setMainActive(true);
    void store.dispatch(appActions.toggleResourcesWatcher(true));
  };

  const save = async (userId: string | number, mode: ActivationMode) => {
    const { activationMode, inlineExpansionStyle } = topic.account()?.triggersState ?? {};
    const style = inlineExpansionStyle ?? 'instant';
    if (activationMode === mode && (mode === 'hotkey' || inlineExpansionStyle === style)) return;
    const changes = { activationMode: mode, ...(mode === 'inline' && { inlineExpansionStyle: style }) };
    await Promise.race([
      store.dispatch(saveTriggerSettings(userId, changes)).catch((error: unknown) => {
        console.error('Failed to persist activation mode', error);
      }),
      pause(SAVE_WITHIN_MS),
    ]);
  };

  const armInMatcher = (spec: TaughtDemo, prefix: string, bareTwin: boolean) =>
    ask('armTutorialDemo', {
      key: spec.key || 'hello',
      prefix: prefix || null,
      value: spec.value,
      bareTwin,
    });

  const run = async (mode: ActivationMode, spec: TaughtDemo, isCurrent: () => boolean) => {
    const userId = topic.account()?.id;
    if (!userId) return false;
    await save(userId, mode);
    track('tutorial_path_selected', { path: mode });
    // Whoever has left the lesson meanwhile may have switched expansion off.
    if (!isCurrent() || authService.isSigningOut() || topic.account()?.id !== userId) return false;
    switchOn();

    const taught = mode === 'inline' ? await resourceSyncService.refreshTeachPrefix(userId) : null;
    if (!isCurrent()) return false;
    const prefix = mode === 'inline' ? prefixOf(spec, taught) : '';
    armed = spec;
    lesson.set({ mode, prefix });
    if (mode === 'inline') {
      await armInMatcher(spec, prefix, !lesson.part().expanded);
      if (!isCurrent()) return false;
      void resourceSyncService.setHotkeyDemo(null, userId);
    } else {
      const { key = 'hello', value, name } = spec;
      void resourceSyncService.setHotkeyDemo({ key, value, ...(name && { name }) }, userId);
    }
    // Without a rest in between, as there is where the settings change it: somebody may be typing already.
    await resourceSyncService.startInlineMatcher({
      enabled: mode === 'inline',
      expansionStyle: 'instant',
      expandOnPunctuation: false,
    });
    return isCurrent();
  };

  return {
    async apply(mode, spec) {
      if (isRunning) return false;
      isRunning = true;
      const isCurrent = runs.next();
      lesson.set({ isPreparing: true });
      try {
        return await run(mode, spec, isCurrent);
      } finally {
        if (isCurrent()) {
          isRunning = false;
          ready();
        }
      }
    },
    armed: () => armed,
    rearm: () => armInMatcher(topic.spec(), lesson.get().prefix ?? '', false),
    switchOn,
    cancel() {
      runs.cancel();
      isRunning = false;
      armed = null;
      lesson.set({ isPreparing: false });
    },
  };
};
