/** Chords that the helper watches, where the desktop may refuse them or grants them to X11 windows only. */
import type { ChordWatches, HotkeyKind } from '#main/hotkeys/hotkeys.ts';
import { logger } from '#main/log.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { NativeHelper } from './nativeHelper.ts';

const log = logger('hotkeyWatch');

const WARN_AFTER_MS = 20_000;
const AI_COMMAND = 'aicommand:';
const KINDS = new Set<unknown>(['resource', 'preview', 'quickAccess'] satisfies HotkeyKind[]);

export const hotkeyKindForWatchId = (id: unknown): HotkeyKind | null => {
  if (KINDS.has(id)) return id as HotkeyKind;
  return typeof id === 'string' && id.startsWith(AI_COMMAND) ? 'aiCommand' : null;
};

interface HotkeyWatchNeeds {
  platform: NodeJS.Platform;
  helper: Pick<NativeHelper, 'on' | 'send' | 'isWritable' | 'wasEverReady'>;
  refused(kind: HotkeyKind, chord: string): void;
}

export const createHotkeyWatches = ({ platform, helper, refused }: HotkeyWatchNeeds): ChordWatches => {
  /** The watched chords stay when a helper ends: the next one gets them all. */
  const watches = new Map<string, { chord: string; press: () => void }>();
  /** What the desktop has refused, so that only a helper can hear it. */
  const helperOnly = new Map<string, string>();
  const timers = timerBag();

  const warnWithoutHelper = () => {
    if (helper.wasEverReady() || helper.isWritable()) return;
    for (const [id, chord] of helperOnly) {
      const kind = hotkeyKindForWatchId(id);
      if (kind) refused(kind, chord);
    }
  };

  helper.on('ready', () => {
    for (const [id, { chord }] of watches) helper.send('watch', id, chord);
  });
  helper.on('hotkey-down', ({ id = '' }) => watches.get(id)?.press());
  helper.on('hotkey-watch-unsupported', ({ id, chord }) => {
    if (id === undefined) return;
    watches.delete(id);
    refused(hotkeyKindForWatchId(id) ?? 'resource', chord);
  });

  return {
    arm(id, accelerator, press, alsoBound) {
      const chord = accelerator.replaceAll(/\s/g, '');
      if (platform !== 'linux' || !chord) return false;
      watches.set(id, { chord, press });
      log.debug(`watches ${chord} for ${id}`);
      helper.send('watch', id, chord);
      if (alsoBound) helperOnly.delete(id);
      else {
        helperOnly.set(id, chord);
        if (!timers.has('warning')) timers.after('warning', WARN_AFTER_MS, warnWithoutHelper);
      }
      return true;
    },
    unwatch(id) {
      watches.delete(id);
      // A chord that nobody wants any more is no loss.
      helperOnly.delete(id);
      helper.send('unwatch', id);
    },
  };
};
