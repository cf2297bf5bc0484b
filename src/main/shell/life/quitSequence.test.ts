import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';

const { app } = vi.hoisted(() => ({ app: {} as EventEmitter & { quit(): void } }));
vi.mock('electron', () => ({ app }));

import { followQuit } from './quitSequence.ts';

it('gives the last things their moment, and never waits for ever', async () => {
  vi.useFakeTimers();
  const steps: string[] = [];
  const quit = () => {
    const event = { preventDefault: () => steps.push('held back') };
    app.emit('before-quit', event);
  };
  Object.assign(app, EventEmitter.prototype, { quit });
  followQuit({
    finish: () => {
      steps.push('finish');
      return new Promise(() => {});
    },
    close: () => steps.push('close'),
  });
  quit();
  quit();
  await vi.advanceTimersByTimeAsync(500);
  vi.useRealTimers();
  expect(steps).toEqual(['held back', 'finish', 'held back', 'close']);
});
