import {
  type ForegroundWindow,
  orNull,
  processBaseName,
  type ScreenRect,
  unknownForegroundWindow,
} from '../foregroundWindow.ts';
import type { MacWindowCalls } from './macWindowCalls.ts';

/** Smaller ones are tooltips and the like. */
const SMALLEST = { width: 80, height: 60 };
const MOST_ENTRIES = 200;

export const macForegroundWindow = (calls: MacWindowCalls, ownPid = process.pid): ForegroundWindow => {
  const frontmostMacWindow = (): { rect: ScreenRect; pid: number } | null =>
    orNull(() =>
      calls.withWindowList((count, entryAt) => {
        for (let index = 0; index < Math.min(count, MOST_ENTRIES); index += 1) {
          const entry = entryAt(index);
          // Menus, the Dock and overlays live on other layers.
          if (entry?.layer !== 0) continue;
          const pid = entry.pid ?? 0;
          if (pid === ownPid) continue;
          const bounds = entry.bounds();
          if (!bounds || !Number.isFinite(bounds.x) || !Number.isFinite(bounds.y)) continue;
          if (!(bounds.width >= SMALLEST.width && bounds.height >= SMALLEST.height)) continue;
          const rect = {
            x: Math.round(bounds.x),
            y: Math.round(bounds.y),
            width: Math.round(bounds.width),
            height: Math.round(bounds.height),
          };
          return { rect, pid };
        }
        return null;
      }),
    );

  return {
    ...unknownForegroundWindow,
    getForegroundWindowRect: () => frontmostMacWindow()?.rect ?? null,
    getForegroundWindowPidMac: () => frontmostMacWindow()?.pid || null,
    getForegroundProcessName() {
      const pid = frontmostMacWindow()?.pid;
      const path = pid ? orNull(() => calls.processPath(pid)) : null;
      return path && processBaseName(path);
    },
  };
};
