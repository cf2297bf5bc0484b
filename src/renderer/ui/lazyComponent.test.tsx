// @vitest-environment happy-dom
import type { ComponentType } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { lazyComponent } from './lazyComponent.tsx';

/** After this long React leaves the rest of its work for later. */
const LONG_FRAME_MS = 20;

test('code that arrives just before the effects of its first picture is shown', async () => {
  const code = Promise.withResolvers<ComponentType>();
  const Part = lazyComponent(() => code.promise);
  void Part.preload();
  const arrive = () => {
    code.resolve(() => <p>The screen</p>);
    const began = performance.now();
    while (performance.now() - began < LONG_FRAME_MS);
  };
  const place = document.createElement('div');
  createRoot(place).render(
    <div ref={arrive}>
      <Part />
    </div>,
  );
  await expect.poll(() => place.textContent).toBe('The screen');
});
