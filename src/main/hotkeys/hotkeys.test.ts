import { describe, expect, it, vi } from 'vitest';
import { fakeGlobalShortcuts } from '#main/ports/globalShortcuts.fake.ts';
import { createHotkeys } from './hotkeys.ts';

const table = (taken: string[] = []) => {
  const shortcuts = fakeGlobalShortcuts(taken);
  const refused = vi.fn();
  return { shortcuts, refused, hotkeys: createHotkeys({ shortcuts, refused }) };
};

describe('the table of hotkeys', () => {
  it('binds what is wanted, again after each switch, and frees the rest', () => {
    const { shortcuts, hotkeys } = table();
    let on = true;
    const press = vi.fn();
    hotkeys.put({ id: 'resource', accelerator: 'Alt+X', press, wanted: () => on });
    hotkeys.put({ id: 'always', accelerator: 'Alt+Y', press });
    shortcuts.press('Alt+X');
    expect(press).toHaveBeenCalledTimes(1);

    on = false;
    hotkeys.bindAll();
    expect(shortcuts.bound()).toEqual(['Alt+Y']);
    on = true;
    hotkeys.bindAll();
    expect(shortcuts.bound()).toEqual(['Alt+X', 'Alt+Y']);
  });

  it('lets two rows exchange their chords', () => {
    const { shortcuts, hotkeys } = table();
    const pressed: string[] = [];
    const put = (first: string, second: string) => {
      hotkeys.remove('first', 'second');
      hotkeys.put(
        { id: 'first', accelerator: first, press: () => pressed.push('first') },
        { id: 'second', accelerator: second, press: () => pressed.push('second') },
      );
    };
    put('Alt+A', 'Alt+B');
    put('Alt+B', 'Alt+A');
    shortcuts.press('Alt+A');
    expect(pressed).toEqual(['second']);
  });

  it('reports a refusal, unless the chord is watched by the helper instead', () => {
    const { shortcuts, refused, hotkeys } = table(['Alt+C']);
    const press = vi.fn();
    const row = { id: 'quickAccess', accelerator: 'Alt+C', press, kind: 'quickAccess' as const };
    hotkeys.put(row);
    expect(refused.mock.calls).toEqual([['quickAccess', 'Alt+C']]);

    const heard = new Map<string, () => void>();
    hotkeys.useWatches({
      arm: (id, _chord, action) => Boolean(heard.set(id, action)),
      unwatch: (id) => void heard.delete(id),
    });
    hotkeys.put({ id: 'tab', accelerator: 'Tab', press, watched: false });
    expect([...heard.keys()]).toEqual([]);
    hotkeys.remove('tab');
    hotkeys.bindAll();
    expect(refused).toHaveBeenCalledTimes(1);
    expect(shortcuts.bound()).toEqual([]);
    heard.get('quickAccess')?.();
    expect(press).toHaveBeenCalledTimes(1);
    const late = heard.get('quickAccess');
    hotkeys.remove('quickAccess');
    late?.();
    expect(heard.size).toBe(0);
    expect(press).toHaveBeenCalledTimes(1);
  });

  it('takes a stroke that comes by both ways for one', () => {
    vi.useFakeTimers();
    const { shortcuts, hotkeys } = table();
    const press = vi.fn();
    let watched = () => {};
    hotkeys.useWatches({
      arm: (_id, _chord, action) => {
        watched = action;
        return true;
      },
      unwatch() {},
    });
    hotkeys.put({ id: 'quickAccess', accelerator: 'Alt+C', press });
    shortcuts.press('Alt+C');
    watched();
    expect(press).toHaveBeenCalledTimes(1);
    vi.advanceTimersByTime(200);
    watched();
    shortcuts.press('Alt+C');
    expect(press).toHaveBeenCalledTimes(2);
    vi.advanceTimersByTime(400);
    watched();
    expect(press).toHaveBeenCalledTimes(3);
    shortcuts.press('Alt+C');

    // Two quick ones, of which the helper tells late.
    shortcuts.press('Alt+C');
    shortcuts.press('Alt+C');
    expect(press).toHaveBeenCalledTimes(5);
    vi.advanceTimersByTime(1000);
    watched();
    watched();
    expect(press).toHaveBeenCalledTimes(5);
    vi.useRealTimers();
  });
});
