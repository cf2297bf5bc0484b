/** Asks the main process why nothing happens: does it hear the keys, and does it still know the trigger? */
import { isKeyboardHookBlocked, macHookBlockCause } from '#renderer/dashboard/expansion/health/hookBlock.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import type { Desk } from './desk.ts';
import type { StuckHints } from './hints.ts';
import type { Outcomes } from './outcomes.ts';
import type { Topic } from './topic.ts';

const CHARACTERS_A_PROBE = 4;
const MOST_PROBES = 3;
const SWALLOWED_MS = 700;

export interface Probes {
  countCharacter(): void;
  /** The whole trigger stands in the field; soon it shouldn't. */
  watchForSwallowed(): void;
}

interface Parts {
  desk: Desk;
  topic: Topic;
  outcomes: Outcomes;
  stuck: StuckHints;
  /** Makes the trigger known once more. */
  rearm(): Promise<unknown>;
}

export const createProbes = ({ desk, topic, outcomes, stuck, rearm }: Parts): Probes => {
  const { lesson, timers, platform } = desk;

  const probeHook = async () => {
    const { visit } = desk;
    if (platform === 'linux' || visit.hookJudged || visit.hookProbing || visit.hookProbes >= MOST_PROBES)
      return;
    visit.hookProbes += 1;
    visit.hookProbing = true;
    const diagnostics = await ask('readMatcherDiagnostics');
    visit.hookProbing = false;
    if (visit !== desk.visit) return;
    const macBlock = macHookBlockCause(diagnostics);
    if (macBlock) {
      visit.hookJudged = true;
      lesson.hint({ macBlock });
      stuck.show(macBlock === 'secureInput' ? 'mac_secure_input' : 'mac_input_monitoring');
    } else if (isKeyboardHookBlocked(diagnostics)) {
      visit.hookJudged = true;
      lesson.hint({ hookBlocked: true });
      stuck.show('timeout');
      track('keyboard_hook_blocked', {
        signal: 'dom_vs_hook_conclusive',
        source: 'tutorial_demo',
        domChars: visit.countedCharacters,
        matcherUptimeSec: diagnostics?.uptimeSec,
      });
    }
  };

  const probeSwallowed = async (attempt: number) => {
    const { visit } = desk;
    if (attempt !== desk.attempt || lesson.part().expanded) return;
    visit.swallowProbed = true;
    const diagnostics = await ask('readMatcherDiagnostics');
    if (attempt !== desk.attempt || visit !== desk.visit) {
      visit.swallowProbed = false;
      return;
    }
    const trieEmpty = diagnostics?.hasDemoKey === false;
    track('tutorial_trigger_swallowed', {
      mode: topic.mode(),
      trieEmpty,
      indexSize: diagnostics?.indexSize ?? null,
      matches: diagnostics?.matches ?? null,
      ...topic.tryDiagnostics(),
    });
    if (!trieEmpty) return;
    await rearm();
    outcomes.restartField();
    desk.field.focus();
    stuck.show('trie_empty');
  };

  return {
    countCharacter() {
      desk.visit.countedCharacters += 1;
      if (desk.visit.countedCharacters % CHARACTERS_A_PROBE === 0) void probeHook();
    },
    watchForSwallowed() {
      if (desk.visit.swallowProbed) return;
      const { attempt } = desk;
      timers.after('swallow', SWALLOWED_MS, () => void probeSwallowed(attempt));
    },
  };
};
