import { useEffect, useState } from 'react';
import { useWindowStore } from '#renderer/foundation/storeHooks.ts';
import { createHotkeyExpansion } from '../hotkey/hotkeyExpansion.ts';
import { createExpansionNotices } from './expansionNotices.ts';

/** While it is there, hotkeys bring snippets and the user hears of expansions: also before the account has loaded. */
const ExpansionNotices = () => {
  const store = useWindowStore();
  const [notices] = useState(() => createExpansionNotices(store));
  const [hotkeyExpansion] = useState(() => createHotkeyExpansion(store));
  useEffect(notices.start, []);
  useEffect(hotkeyExpansion.start, []);
  return null;
};

export default ExpansionNotices;
