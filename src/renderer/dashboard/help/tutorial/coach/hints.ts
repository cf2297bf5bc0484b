/** Decides when somebody is stuck, and when they only look at the screen. */
import { trackWithMatcherDiagnostics } from '#renderer/dashboard/expansion/health/trackWithMatcherDiagnostics.ts';
import { type StuckCause, stuckCauseFor } from '#shared/tutorial/coachHints.ts';
import type { Desk } from './desk.ts';
import type { Topic } from './topic.ts';

const IDLE_MS = 45_000;
/** How long somebody has tried anything at all before a hint comes. */
const TRYING_MS = 12_000;
/** How long the whole trigger stands in the field before a hint comes. */
const NOTHING_CAME_MS = 4000;

export interface StuckHints {
  show(cause: StuckCause): void;
  somethingTyped(): void;
  typingStarted(): void;
  triggerTyped(): void;
  /** Follows the window as long as the step is there; answers how to stop. */
  start(): () => void;
  /** The film covers the field, or a dialog does. */
  restartIdle(): void;
}

export const createStuckHints = (desk: Desk, topic: Topic): StuckHints => {
  const { lesson, timers, platform } = desk;

  const isWanted = () => !lesson.part().expanded && !lesson.get().filmOpen;

  const show = (cause: StuckCause) => {
    if (!isWanted()) return;
    if (cause === 'idle') lesson.hint({ idle: true });
    else lesson.hint({ stuck: cause });
    if (desk.visit.stuckReported) return;
    desk.visit.stuckReported = true;
    void trackWithMatcherDiagnostics('tutorial_stuck_hint_shown', {
      platform,
      cause,
      ...topic.tryDiagnostics(),
    });
  };
  const showCause = () => {
    const combo = topic.combo();
    const cause = stuckCauseFor(desk.visit.stats, {
      trieEmpty: false,
      prefixCombo: combo,
      prefixModifierDue: topic.target().beat !== 1,
    });
    if (cause === 'prefix_modifier') lesson.hint({ combo });
    show(cause);
  };

  /** Somebody who looks at another window is not idle. */
  const isLookedAt = () => !document.hidden && document.hasFocus();
  const restartIdle = () => {
    timers.stop('idle');
    if (!isWanted() || !isLookedAt()) return;
    timers.after('idle', IDLE_MS, () => {
      if (isWanted() && isLookedAt()) show('idle');
    });
  };

  return {
    show,
    somethingTyped() {
      if (lesson.get().hints.idle) lesson.hint({ idle: false });
      restartIdle();
    },
    typingStarted() {
      if (!timers.has('stuck') && !lesson.get().hints.stuck) timers.after('stuck', TRYING_MS, showCause);
    },
    triggerTyped: () => timers.after('stuck', NOTHING_CAME_MS, showCause),
    restartIdle,
    start() {
      let isHiddenReported = false;
      const visibilityChanged = () => {
        restartIdle();
        if (!document.hidden || isHiddenReported || lesson.part().expanded) return;
        isHiddenReported = true;
        void trackWithMatcherDiagnostics('tutorial_window_hidden', {
          platform,
          stuckHintShown: lesson.get().hints.stuck !== null,
          ...topic.tryDiagnostics(),
        });
      };
      const stopIdle = () => timers.stop('idle');
      window.addEventListener('focus', restartIdle);
      window.addEventListener('blur', stopIdle);
      document.addEventListener('visibilitychange', visibilityChanged);
      restartIdle();
      return () => {
        window.removeEventListener('focus', restartIdle);
        window.removeEventListener('blur', stopIdle);
        document.removeEventListener('visibilitychange', visibilityChanged);
      };
    },
  };
};
