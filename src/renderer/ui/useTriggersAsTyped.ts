import { useEffect, useState } from 'react';
import { ask } from '../foundation/bridge.ts';

const createFocusReport = () => {
  let isHere = false;
  const report = (next: boolean) => () => {
    if (next === isHere) return;
    isHere = next;
    void ask('suppressMatcher', next);
  };
  return { onFocus: report(true), onBlur: report(false) };
};

/**
 * For fields in which snippets are named or looked for: a trigger typed there is meant as it stands, and must not become
 * its snippet.
 */
export const useTriggersAsTyped = () => {
  const [handlers] = useState(createFocusReport);
  // The field may go with the keyboard in it.
  useEffect(() => handlers.onBlur, [handlers]);
  return handlers;
};
