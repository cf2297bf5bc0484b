/** Tells the input helper, which turns keys into text itself, which layouts the user has. */
import { type ChildProcess, spawn } from 'node:child_process';
import type { KeyboardLayout } from '#main/layout/createKeyboardLayout.ts';
import { type DesktopLayouts, detectWaylandKeyboardLayouts } from './desktopLayouts.ts';
import type { NativeHelper } from './nativeHelper.ts';

/** The words after "set-layout"; a dash stands for no variants where options follow. */
export const layoutWords = ({ layouts, variants, options }: DesktopLayouts): string[] => {
  if (options) return [layouts, variants || '-', options];
  return variants ? [layouts, variants] : [layouts];
};

interface Parts {
  isWayland: boolean;
  usesEvdevHelper(): boolean;
  helper: Pick<NativeHelper, 'send'>;
  layout: Pick<KeyboardLayout, 'setWaylandLayoutHint'>;
  detect?: () => Promise<DesktopLayouts | null>;
}

export const createLayoutFeed = (parts: Parts) => {
  const { detect = detectWaylandKeyboardLayouts, usesEvdevHelper, helper, layout } = parts;
  let monitor: ChildProcess | null = null;

  /** Reads the desktop's layouts for the program's own questions about the keyboard. */
  const learn = async (): Promise<DesktopLayouts | null> => {
    const found = await detect();
    if (!found?.layouts) return null;
    if (parts.isWayland) {
      layout.setWaylandLayoutHint(found.layouts, found.variants, found.latestFirst ? 0 : null);
    }
    return found;
  };
  const feedHelperLayouts = async () => {
    if (!usesEvdevHelper()) return;
    const found = await learn();
    if (found) helper.send('set-layout', ...layoutWords(found));
  };

  return {
    learn,
    feedHelperLayouts,
    /** GNOME's own tool says whenever the user changes the layout. */
    watchGnomeInputSources() {
      if (monitor || !usesEvdevHelper()) return;
      const child = spawn('gsettings', ['monitor', 'org.gnome.desktop.input-sources', 'mru-sources'], {
        stdio: ['ignore', 'pipe', 'ignore'],
      });
      monitor = child;
      const forget = () => {
        if (monitor === child) monitor = null;
      };
      child.once('error', forget).once('exit', forget);
      child.stdout.on('data', () => void feedHelperLayouts());
    },
    stop: () => monitor?.kill(),
  };
};
export type LayoutFeed = ReturnType<typeof createLayoutFeed>;
