import { type KeyboardEvent, type RefObject, useLayoutEffect, useRef } from 'react';

const CONTROLS = 'button, select, input[type="color"]';
const STEPS: Record<string, number> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/** The Tab key passes a group of controls in one step, or without one; the arrow keys move inside it. */
export const useOneTabStop = <Element extends HTMLElement>(
  group: RefObject<Element | null>,
  { stops = true } = {},
) => {
  const current = useRef<HTMLElement | null>(null);

  const mark = () => {
    const controls = [...(group.current?.querySelectorAll<HTMLElement>(CONTROLS) ?? [])];
    if (!current.current || !controls.includes(current.current)) current.current = controls[0] ?? null;
    // While it has the keyboard, it is a stop like any other, and shows it.
    const isStop = stops || group.current?.contains(document.activeElement);
    for (const control of controls) control.tabIndex = isStop && control === current.current ? 0 : -1;
    return controls;
  };
  useLayoutEffect(() => void mark());

  return {
    onFocus({ target }: { target: HTMLElement }) {
      if (!target.matches(CONTROLS)) return;
      current.current = target;
      mark();
    },
    onBlur: () => void mark(),
    onKeyDown(event: KeyboardEvent) {
      const target = event.target as HTMLElement;
      const step = Object.hasOwn(STEPS, event.key) ? STEPS[event.key] : undefined;
      if (!step || !target.matches(CONTROLS)) return;
      // Up and down choose in a list.
      if (target.tagName === 'SELECT' && event.key.match(/Up|Down/)) return;
      event.preventDefault();
      const controls = mark();
      controls[(controls.indexOf(target) + step + controls.length) % controls.length]?.focus();
    },
  };
};
