/** Binds the chords of the AI commands and of AI Enhance. */
import type { Hotkeys } from '#main/hotkeys/hotkeys.ts';
import { logger } from '#main/log.ts';
import type { Id, SessionProfile, WatcherToggle } from '#shared/records.ts';
import { enhanceAccelerator, normaliseAccelerator, reservedChords } from './chords.ts';
import type { CommandList } from './commandList.ts';

const log = logger('aiHotkeys');

const QUICK_ACCESS = 'Alt+C';
const COMMAND_ROW = 'aicommand:';
const ENHANCE_ROW = 'aiEnhance';
/** A held key, and a chord that both the desktop and the helper report, count once. */
const THROTTLE_MS = 1000;

interface CommandHotkeysNeeds {
  platform: NodeJS.Platform;
  hotkeys: Hotkeys;
  commands: CommandList;
  runCommand(id: Id, accelerator: string): void;
  runEnhance(accelerator: string): void;
  now?: () => number;
}

export const createCommandHotkeys = ({
  platform,
  hotkeys,
  commands,
  runCommand,
  runEnhance,
  now = Date.now,
}: CommandHotkeysNeeds) => {
  let on = false;
  let enhanceOn = true;
  let own: Pick<WatcherToggle, 'hotkey' | 'previewHotkey' | 'aiEnhanceHotkey'> = {};
  const lastRuns = new Map<string, number>();

  const once = (id: string, run: () => void) => () => {
    if (now() - (lastRuns.get(id) ?? Number.NEGATIVE_INFINITY) < THROTTLE_MS) return;
    lastRuns.set(id, now());
    run();
  };

  const bindCommands = () => {
    const isReserved = reservedChords(
      [
        own.hotkey,
        own.previewHotkey,
        QUICK_ACCESS,
        own.aiEnhanceHotkey && enhanceAccelerator(own.aiEnhanceHotkey, platform),
      ],
      platform,
    );
    const wanted = commands.all().flatMap(({ id, keybinds }) =>
      keybinds
        .map(normaliseAccelerator)
        .filter((accelerator) => {
          if (accelerator.length > 1 && !isReserved(accelerator)) return true;
          log.info(`Skipped AI accel=${accelerator} (reserved/core conflict) for id=${id}`);
          return false;
        })
        .map((accelerator, index) => ({
          id: `${COMMAND_ROW}${id}${index ? `:${index}` : ''}`,
          accelerator,
          kind: 'aiCommand' as const,
          wanted: () => on,
          press: once(`${COMMAND_ROW}${id}:${accelerator}`, () => runCommand(id, accelerator)),
        })),
    );
    const held = hotkeys.rows().filter(({ id }) => id.startsWith(COMMAND_ROW));
    // All at once: two commands may have exchanged their keys.
    hotkeys.remove(...held.map(({ id }) => id));
    hotkeys.put(...wanted);
  };

  const bindEnhance = () => {
    const accelerator = own.aiEnhanceHotkey && enhanceAccelerator(own.aiEnhanceHotkey, platform);
    if (!accelerator) {
      hotkeys.remove(ENHANCE_ROW);
      return;
    }
    hotkeys.put({
      id: ENHANCE_ROW,
      accelerator: normaliseAccelerator(accelerator),
      kind: 'aiEnhance',
      wanted: () => on && enhanceOn,
      press: once(ENHANCE_ROW, () => runEnhance(accelerator)),
    });
  };

  return {
    bindCommands,
    /** The helper program saw the chord of AI Enhance. */
    enhancePressed: (accelerator: string) => {
      if (on && enhanceOn) once(ENHANCE_ROW, () => runEnhance(accelerator))();
    },
    switched({ state, hotkey, previewHotkey, aiEnhanceHotkey, triggersState }: WatcherToggle) {
      on = state;
      if (triggersState) enhanceOn = triggersState.aiEnhanceTrigger !== false;
      if (!state) return;
      own = { hotkey, previewHotkey, aiEnhanceHotkey };
      bindEnhance();
      bindCommands();
    },
    profileChanged({ triggersState }: SessionProfile) {
      const next = triggersState?.aiEnhanceTrigger !== false;
      if (!triggersState || next === enhanceOn) return;
      enhanceOn = next;
      bindEnhance();
    },
  };
};
