import { type KeyboardEvent, useRef } from 'react';

/** The keys of a lesson's field, while they have something to act on; nothing while an input method composes. */
export const useLessonKeys = (isActive: boolean, actions: Partial<Record<string, () => void>>) => {
  const composing = useRef(false);
  return {
    onCompositionStart() {
      composing.current = true;
    },
    onCompositionEnd() {
      composing.current = false;
    },
    onKeyDown(event: KeyboardEvent) {
      const { key, shiftKey, ctrlKey, altKey, metaKey, keyCode } = event;
      const act = actions[key];
      if (!isActive || !act || composing.current || keyCode === 229) return;
      if (shiftKey || ctrlKey || altKey || metaKey) return;
      event.preventDefault();
      event.stopPropagation();
      act();
    },
  };
};

/** Each event of a lesson is worth telling once. */
export const useOncePerVisit = (tell: (event: string, properties?: object) => void) => {
  const told = useRef(new Set<string>());
  return {
    once(event: string, properties?: object) {
      if (told.current.has(event)) return;
      told.current.add(event);
      tell(event, properties);
    },
    forget: () => told.current.clear(),
  };
};
