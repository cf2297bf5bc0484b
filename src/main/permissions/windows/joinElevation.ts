/** Windows: programs that run as administrator are out of reach, unless this one does as well. */
import { execFile } from 'node:child_process';
import type { Area } from '#main/area.ts';
import { isWaylandSession } from '#main/displayServer.ts';
import type { Expansion } from '#main/expansion.ts';
import { expansionSwitches } from '#main/expansionSwitches.ts';
import type { RequestHandlers, SendHandlers } from '#main/handlers.ts';
import type { NativeHelper } from '#main/helper/nativeHelper.ts';
import { logger } from '#main/log.ts';
import { waylandInject } from '#main/output/waylandInject.ts';
import { isInstalled } from '#main/packagedFile.ts';
import { broadcast, notify } from '#main/pages.ts';
import { macSecureInput } from '#main/ports/mac/macSecureInput.ts';
import { windowsIntegrity } from '#main/ports/windows/windowsIntegrity.ts';
import type { Program } from '#main/program.ts';
import { diagnoseInjectionBlock } from '../injectionBlock.ts';
import { readMacTrust } from '../mac/trustReader.ts';
import { createActivityWatch } from './activityWatch.ts';
import { elevatedRelaunchCommand } from './elevatedRelaunch.ts';
import { createElevatedReminder, type ElevatedVia } from './elevatedReminder.ts';
import { createProcessIntegrity, keyboardActivityIsEvidence } from './processIntegrity.ts';
import { createSelfElevation } from './selfElevation.ts';

const log = logger('elevated');

const STORE_KEY = 'elevatedReminder';
const LOG_GAP_MS = 10_000;
const QUIT_AFTER_MS = 400;
const NO_ACTIVITY = { lastInputTick: null, cursor: null };

interface Attempt {
  platform: NodeJS.Platform;
  active: boolean;
  selfElevated: boolean | null;
  foregroundAboveUs: boolean | null;
}

/** Only what is certain counts: an unknown right is no reason to bother anybody. */
export const isElevatedAttempt = ({ platform, active, selfElevated, foregroundAboveUs }: Attempt): boolean =>
  platform === 'win32' && active && selfElevated === false && foregroundAboveUs === true;

/** Windows asks the user. Answers the exit code; -1 when the question could not be asked. */
const runPowerShell = (command: string): Promise<number> =>
  new Promise((resolve) => {
    const args = ['-NoProfile', '-NonInteractive', '-Command', command];
    execFile('powershell.exe', args, { windowsHide: true }, (error) => {
      if (!error) resolve(0);
      else resolve(typeof error.code === 'number' ? error.code : -1);
    });
  });

export const joinElevation = ({
  settings,
  windows,
  quit,
}: Pick<Program, 'settings' | 'windows' | 'quit'>) => {
  const { platform } = process;
  const integrity = createProcessIntegrity(windowsIntegrity);
  const { isForegroundAboveUs } = integrity;
  const self = createSelfElevation({ platform, ...integrity });
  const secureInput = platform === 'darwin' ? macSecureInput() : null;
  const reminder = createElevatedReminder(Date.now, {
    load: () => settings.get(STORE_KEY),
    save: (state) => settings.set(STORE_KEY, state),
  });
  let enabled = true;
  let loggedAt = 0;

  const logNowAndThen = (line: string) => {
    if (Date.now() - loggedAt < LOG_GAP_MS) return;
    loggedAt = Date.now();
    log.info(line);
  };

  const deliver = (via: ElevatedVia) => (wantsNotice: boolean) => {
    broadcast('ElevatedTargetNotice', { via, notify: wantsNotice });
    const page = windows.live('MainWindow')?.webContents;
    const delivered = page !== undefined && !page.isLoading();
    if (delivered && wantsNotice) {
      const props = { os: platform, via };
      notify('MainWindow', 'TelemetryTrackMessage', { event: 'elevated_target_detected', props });
    }
    log.info(`window asked via=${via} notify=${wantsNotice} delivered=${delivered}`);
    return delivered;
  };

  const noteAttempt = (via: ElevatedVia, above = isForegroundAboveUs()): boolean => {
    if (above !== true) return false;
    const selfElevated = self.cached();
    const active = expansionSwitches.expansionOn;
    if (!enabled || !isElevatedAttempt({ platform, active, selfElevated, foregroundAboveUs: above })) {
      logNowAndThen(
        `${via} in a window above us, not counted: enabled=${enabled} active=${active} selfElevated=${selfElevated}`,
      );
      return false;
    }
    const delivered = reminder.attempt(via, deliver(via));
    if (!delivered) {
      logNowAndThen(`${via} in a window above us, no window: burst=${reminder.peek().burstCount}`);
    }
    return delivered;
  };

  const watch = createActivityWatch({
    platform,
    isActive: () => expansionSwitches.expansionOn,
    isForegroundAboveUs,
    read: () => windowsIntegrity()?.readInputActivity() ?? NO_ACTIVITY,
    onTick: () => noteAttempt('typing', true),
  });

  return {
    isForegroundAboveUs,
    noteElevatedTarget: () => void noteAttempt('hotkey'),
    diagnoseInjectionBlock: () =>
      diagnoseInjectionBlock({
        platform,
        selfElevated: self.cached(),
        foregroundAboveUs: isForegroundAboveUs(),
        secureInputActive: secureInput?.isSecureEventInputEnabled() ?? null,
        accessibilityGranted: readMacTrust(),
        // On X11 no key goes through the input helper.
        uinputActive: isWaylandSession() ? waylandInject.isActive() : null,
        x11Available: Boolean(process.env.DISPLAY),
      }),
    /** Hears of what did not arrive, and of keys that the system saw. */
    follow({ matcher, output }: Pick<Expansion, 'matcher' | 'output'>, helper: NativeHelper): void {
      matcher.setOnElevatedBlock(() => noteAttempt('expansion', true));
      output.setOnElevatedPasteTarget(() => noteAttempt('expansion', true));
      helper.on('kbd-activity', () => {
        const { ownIntegrity, foregroundIntegrity } = integrity;
        if (keyboardActivityIsEvidence(ownIntegrity(), foregroundIntegrity()))
          matcher.recordOsKeyboardActivity();
      });
    },

    requests: {
      async restartAsAdmin() {
        if (platform !== 'win32') return { ok: false, reason: 'unsupported' };
        const { execPath } = process;
        const argv = process.argv.slice(1);
        const command = elevatedRelaunchCommand({
          execPath,
          argv,
          cwd: process.cwd(),
          packaged: isInstalled,
        });
        log.info(`relaunch, ${isInstalled ? 'packaged' : 'dev'}: ${command}`);
        const code = await runPowerShell(command);
        if (code === 0) {
          // The page hears the answer first.
          setTimeout(quit, QUIT_AFTER_MS);
          return { ok: true };
        }
        log.warn(`UAC refused or failed (code ${code}) — staying running`);
        return { ok: false, reason: code === -1 ? 'error' : 'declined' };
      },
      checkSelfElevated: async () => (await self.get()) === true,
      setElevatedReminderEnabled(on) {
        enabled = on !== false;
      },
    } satisfies Partial<RequestHandlers>,
    sends: { snoozeElevatedReminder: reminder.notNow } satisfies Partial<SendHandlers>,
    started: self.prewarm,
    switched({ state }) {
      if (state) watch.start();
    },
    stop: watch.stop,
  } satisfies Area & Record<string, unknown>;
};
