import { useEffect, useRef } from 'react';
import { windowBridge } from '../foundation/bridge.ts';

/**
 * Hears the keys of the whole window, but not those with which an input method is being told what to write.
 * `first`: before what stands in the window, such as a dialog, which keeps Escape to itself.
 */
export const useWindowKeys = (act: (event: KeyboardEvent) => void, { first = false } = {}): void => {
  const latest = useRef(act);
  latest.current = act;
  useEffect(() => {
    const hear = (event: KeyboardEvent) => {
      if (!event.isComposing && event.keyCode !== 229) latest.current(event);
    };
    window.addEventListener('keydown', hear, first);
    return () => window.removeEventListener('keydown', hear, first);
  }, [first]);
};

export const isInside = ({ target }: Event, selector: string): boolean =>
  target instanceof Element && target.closest(selector) !== null;

/** Saves a form from anywhere in it. */
export const isSaveChord = ({ key, metaKey, ctrlKey }: KeyboardEvent): boolean =>
  (windowBridge()?.isMacOs ? metaKey : ctrlKey) && (key === 'Enter' || key === 's');
