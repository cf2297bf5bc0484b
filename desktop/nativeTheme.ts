import { EventEmitter } from 'node:events';
import type { NativeTheme } from 'electron';

const events = new EventEmitter();
let dark = false;

/** The pages see the desktop's choice; the first to load tells it, and later each that hears of a change. */
export const noteTheme = (isDark: boolean): void => {
  if (isDark === dark) return;
  dark = isDark;
  events.emit('updated');
};

export const nativeTheme = Object.defineProperties(events, {
  shouldUseDarkColors: { get: () => dark },
}) as EventEmitter & Pick<NativeTheme, 'shouldUseDarkColors'>;
