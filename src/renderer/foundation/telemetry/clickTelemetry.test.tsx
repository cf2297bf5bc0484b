// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { describeClick, useClickTelemetry } from './clickTelemetry.ts';
import { track } from './productTelemetry.ts';

vi.mock('./productTelemetry.ts', () => ({ track: vi.fn() }));

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  vi.mocked(track).mockClear();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test.each([
  ['<button><b>Save\n  now</b></button>', 'b', { target: 'Save now', tag: 'button', interactive: true }],
  ['<button aria-label="Close" disabled><i></i></button>', 'i', { target: 'Close', disabled: true }],
  ['<a href="#" data-track="help" aria-label="x"></a>', 'a', { target: 'help' }],
  ['<input type="email" placeholder="you@there">', 'input', { target: 'email: you@there' }],
  ['<div class="MuiBox-root css-1 card"></div>', 'div', { target: '.card', interactive: false }],
  ['<svg class="x"></svg>', 'svg', { tag: 'svg', interactive: false }],
  [`<button>${'x'.repeat(100)}</button>`, 'button', { target: 'x'.repeat(60) }],
])('describes %s', (html, clicked, description) => {
  document.body.innerHTML = html;
  expect(describeClick(document.querySelector(clicked))).toMatchObject(description);
});

const Screen = () => {
  useClickTelemetry({
    enabled: true,
    getRoot: () => document.getElementById('root'),
    event: 'clicked',
    props: { phase: 'first', platform: 'mine' },
  });
  return (
    <>
      <div id="root">
        <button type="button">In</button>
      </div>
      <button type="button">Out</button>
    </>
  );
};

test('tells of clicks inside the screen, not too often and not for ever', () => {
  render(<Screen />);
  const click = (name: string, afterMs: number) => {
    vi.advanceTimersByTime(afterMs);
    fireEvent.click(screen.getByText(name));
  };
  click('Out', 0);
  click('In', 0);
  click('In', 100);
  expect(track).toHaveBeenCalledTimes(1);
  expect(track).toHaveBeenCalledWith(
    'clicked',
    expect.objectContaining({ phase: 'first', platform: 'unknown' }),
  );
  for (let clicks = 0; clicks < 250; clicks += 1) click('In', 300);
  expect(track).toHaveBeenCalledTimes(200);
});
