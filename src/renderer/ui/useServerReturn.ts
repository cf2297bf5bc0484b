import { useEffect, useRef } from 'react';
import { onServerReturn } from '../foundation/serverReturn.ts';

/** For what could not be loaded: it is tried again by itself once the server answers. */
export const useServerReturn = (load: (() => unknown) | undefined): void => {
  const latest = useRef(load);
  latest.current = load;
  useEffect(() => onServerReturn(() => void latest.current?.()), []);
};
