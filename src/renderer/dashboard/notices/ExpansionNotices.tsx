import { useEffect, useState } from 'react';
import { useWindowStore } from '../../foundation/storeHooks.ts';
import { createHotkeyExpansion } from '../expansion/hotkeyExpansion.ts';
import { ElevatedTarget } from './ElevatedTarget.tsx';
import { createExpansionNotices } from './expansionNotices.ts';

/** While it is there, the user hears of expansions. */
const ExpansionNotices = () => {
  const store = useWindowStore();
  const [notices] = useState(() => createExpansionNotices(store));
  const [hotkeyExpansion] = useState(() => createHotkeyExpansion(store));
  useEffect(notices.start, []);
  useEffect(hotkeyExpansion.start, []);
  return <ElevatedTarget />;
};

export default ExpansionNotices;
