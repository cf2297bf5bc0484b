/** The switch in the dashboard's header: everything that reacts to the keyboard hangs on it. */

import { applyTriggersState, expansionSwitches } from '#main/expansionSwitches.ts';
import type { SendHandlers } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import { configOfTriggers } from '#main/matcher/configOfTriggers.ts';
import type { InlineMatcherConfig } from '#main/matcher/matcherState.ts';
import { notify } from '#main/pages.ts';
import { runSteps } from '#main/runSteps.ts';
import { isTestMode } from '#main/shell/testMode.ts';
import type { WatcherToggle } from '#shared/records.ts';

const log = logger('watchToggle');

interface WatchToggleNeeds {
  matcher: { setConfig(config: InlineMatcherConfig): void; disable(): void };
  setAccountPrefix(prefix: string | null): void;
  /** Tells every area, and binds the hotkeys anew. */
  switched(toggle: WatcherToggle): void;
}

/** Balances may have changed while nobody looked. */
const refreshCredits = () => {
  for (const kind of ['MainWindow', 'AICommandWindow'] as const) notify(kind, 'relayCreditsRefresh');
};

export const watchToggle = ({ matcher, setAccountPrefix, switched }: WatchToggleNeeds) =>
  ({
    applyWatchToggle(toggle) {
      const { state, triggersState, force } = toggle;
      if (triggersState && Object.keys(triggersState).length > 0) {
        const { inlinePrefix } = triggersState;
        if (inlinePrefix !== undefined) {
          runSteps(log, { 'account prefix': () => setAccountPrefix(inlinePrefix) });
        }
        applyTriggersState(triggersState);
      }
      if (!state && isTestMode() && force !== true) {
        log.info('switch-off ignored without force');
        return;
      }
      expansionSwitches.expansionOn = state;
      if (state) {
        runSteps(log, {
          matcher: () => matcher.setConfig(configOfTriggers(triggersState)),
          areas: () => switched(toggle),
          credits: refreshCredits,
        });
        return;
      }
      expansionSwitches.resourceHotkeyEnabled = false;
      expansionSwitches.previewHotkeyEnabled = false;
      expansionSwitches.aiEnhanceHotkeyEnabled = false;
      runSteps(log, {
        matcher: () => matcher.disable(),
        areas: () => switched(toggle),
        credits: refreshCredits,
      });
    },
  }) satisfies Partial<SendHandlers>;
