import { systemKeyboardLayout } from '#main/layout/systemKeyboardLayout.ts';
import { startDisplay } from '../e2e/harness/display.ts';
import { atMost, type Bench, noted, percentile } from './figure.ts';

const KEYS = 40_000;
const LETTER_A = 30;

/** Microseconds that each run takes. */
const timesOf = (runs: number, run: () => unknown): number[] => {
  const times = Array.from({ length: runs }, () => {
    const started = performance.now();
    run();
    return (performance.now() - started) * 1000;
  });
  // The first ones are compiled on the way.
  return times.slice(runs / 4);
};

export const bench: Bench = async () => {
  const display = await startDisplay();
  process.env.DISPLAY = display.name;
  const layout = systemKeyboardLayout();

  const key = timesOf(KEYS, () => {
    layout.refreshOnKeystroke();
    return layout.decode(LETTER_A, false, false, false, false);
  });
  const category = timesOf(KEYS, layout.getActiveInputLanguageCategory);
  const guard = timesOf(1000, layout.x11PasteChordBlocked);
  const changes: number[] = [];
  for (const name of ['de', 'fr', 'ru', 'us,ru', 'us']) {
    await display.tool('setxkbmap', name);
    changes.push(...timesOf(1, layout.refreshNow));
  }
  await display.stop();
  return [
    atMost('one key read with the layout, half of the keys', percentile(key, 0.5), 'µs', 5),
    atMost('one key read with the layout, 99 of 100', percentile(key, 0.99), 'µs', 20),
    noted('the next key after a change of layout, slowest of 5', Math.max(...changes), 'µs'),
    noted('script of the layout', percentile(category, 0.5), 'µs'),
    noted('keys held before a paste', percentile(guard, 0.5), 'µs'),
  ];
};
