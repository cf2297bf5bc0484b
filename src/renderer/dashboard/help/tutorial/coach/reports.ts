/** What the main process says of the demo. Its word and the text may arrive in either order. */
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import type { NoticePayload } from '#shared/messages.ts';
import type { Desk } from './desk.ts';
import type { StuckHints } from './hints.ts';
import type { Outcomes } from './outcomes.ts';
import { isSameText, type Topic } from './topic.ts';

export const createReports = (desk: Desk, topic: Topic, outcomes: Outcomes, stuck: StuckHints) => {
  const { lesson, field, timers } = desk;

  const bareInSymbolStep = () => {
    const isNew = !lesson.get().hints.bareExpanded && !desk.visit.nearMissReported;
    timers.stop('stuck');
    lesson.hint({ bareExpanded: true, nearMiss: false, wrongSymbol: null, wrongWord: false, stuck: null });
    if (!isNew) return;
    desk.visit.nearMissReported = true;
    track('tutorial_prefix_near_miss', { mode: topic.mode(), via: 'engine' });
  };

  return {
    /** The expansion is on its way: no hint is needed. */
    firing({ attempt }: NoticePayload<'DemoFiringEvent'>) {
      if (attempt !== undefined && attempt !== desk.attempt) return;
      for (const name of ['bareWord', 'swallow', 'lost', 'retype']) timers.stop(name);
    },

    fired({ bare: isBare, pasted, attempt }: NoticePayload<'DemoFiredEvent'>) {
      const { visit } = desk;
      const isStale = attempt !== undefined && attempt !== desk.attempt;
      if (!pasted && (isStale || !visit.awaitsReport)) {
        if (!isStale) stuck.triggerTyped();
        return;
      }
      if (isStale) {
        if (isSameText(field.text(), topic.spec().value)) outcomes.restartField();
        visit.awaitsReport = false;
        return;
      }
      const bare = isBare && topic.target().beat !== 0;
      const wasAwaited = visit.awaitsReport;
      visit.awaitsReport = false;
      timers.stop('lost');
      if (lesson.part().expanded) return;
      visit.lastFire = { bare, at: Date.now() };
      timers.stop('bareWord');
      if (!bare) {
        outcomes.triggerExpanded({ via: 'engine' });
        return;
      }
      if (wasAwaited) visit.fill = field.text();
      if (lesson.get().symbolStepOpen) bareInSymbolStep();
      else outcomes.bareWordExpanded();
    },
  };
};
