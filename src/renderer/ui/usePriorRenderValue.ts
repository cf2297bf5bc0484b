import { useEffect, useRef } from 'react';

/** What a value was when the component was last drawn; nothing at first. */
export const usePriorRenderValue = <Value>(value: Value): Value | undefined => {
  const held = useRef<Value | undefined>(undefined);
  useEffect(() => {
    held.current = value;
  });
  return held.current;
};
