/** macOS: the Accessibility permission, what goes with it, and what the dashboard asks about it. */
import type { Area } from '#main/area.ts';
import type { Expansion } from '#main/expansion.ts';
import type { RequestHandlers } from '#main/handlers.ts';
import type { NativeHelper } from '#main/helper/nativeHelper.ts';
import { logger } from '#main/log.ts';
import { packagedFile } from '#main/packagedFile.ts';
import { broadcast, notify } from '#main/pages.ts';
import { askMacTrust, onMacTrustNotification, openMacTrustPane } from '#main/ports/mac/macTrust.ts';
import { showSystemNotification } from '#main/ports/notifications.ts';
import type { Program } from '#main/program.ts';
import { mainText } from '#main/translate.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { readRelaunchNotice, relaunchArgs } from './relaunchNotice.ts';
import { createTrustMonitor } from './trustMonitor.ts';
import { noteMacTrustNotification, readMacTrust } from './trustReader.ts';

const log = logger('main');

const tellDesktop = (
  title: TextIn<'mainProcess'>,
  body: TextIn<'mainProcess'>,
  values?: Record<string, string>,
) => {
  try {
    const icon = packagedFile('assets', 'icons', '256x256.png');
    showSystemNotification(mainText(`mainProcess.${title}`), mainText(`mainProcess.${body}`, values), {
      icon,
    });
  } catch (error) {
    log.warn(`${title} was not shown:`, error);
  }
};

export const joinMacTrust = (
  { isQuitting, relaunch }: Pick<Program, 'isQuitting' | 'relaunch'>,
  { matcher }: Pick<Expansion, 'matcher'>,
  helper: NativeHelper,
) => {
  const onMac = process.platform === 'darwin';
  const notice = readRelaunchNotice(process.argv);
  let hasPrompted = false;

  /** The event tap is left to the process that ends. */
  const relaunchForFreshMacHook = async (reason = 'restart_required', via?: string): Promise<boolean> => {
    log.warn(`relaunching for a fresh macOS keyboard hook (${reason}${via ? `, read via ${via}` : ''})`);
    helper.stop();
    matcher.shutdown({ skipNativeStop: true });
    return relaunch(relaunchArgs(reason, via));
  };
  const monitor = createTrustMonitor({
    matcher,
    helper: { ...helper.permission, start: helper.start },
    readTrust: readMacTrust,
    noteNotification: noteMacTrustNotification,
    onNotification: onMacTrustNotification,
    isQuitting,
    relaunch: relaunchForFreshMacHook,
  });

  matcher.setOnMacSecureInput((app) => {
    notify('MainWindow', 'MacSecureInputNotice', { app });
    if (app) tellDesktop('macSecureInputTitle', 'macSecureInputBody', { app });
    else tellDesktop('macSecureInputTitle', 'macSecureInputBodyUnknownApp');
  });
  matcher.setOnMacHookRestartRequired((reason) => {
    broadcast('MacHookRestartNotice', { reason });
    tellDesktop('macHookRestartTitle', 'macHookRestartBody');
  });

  return {
    requests: {
      queryAccessibilityTrust: readMacTrust,
      async openAccessibilityMenu() {
        if (!onMac) return;
        if (!hasPrompted && readMacTrust() === false) {
          hasPrompted = true;
          // Only asking puts the program on the system's list.
          try {
            askMacTrust(true);
          } catch (error) {
            log.warn('macOS Accessibility prompt failed:', error);
          }
        }
        await openMacTrustPane();
      },
      queryMacHookStatus: () => ({ ...matcher.getMacHookStatus(), ...notice }),
      relaunchMacHook: () => onMac && relaunchForFreshMacHook(),
    } satisfies Partial<RequestHandlers>,
    started() {
      if (onMac) monitor.start();
    },
    stop: monitor.stop,
  } satisfies Area;
};
