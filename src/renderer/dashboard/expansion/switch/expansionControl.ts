import { useEffect, useLayoutEffect, useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useShared, useWindowStore } from '#renderer/foundation/storeHooks.ts';
import { textOr } from '#renderer/foundation/translation.tsx';
import { shareHook } from '#renderer/ui/shareHook.tsx';
import type { SnackbarRequest } from '#shared/records.ts';
import { createOffReminder } from '../off-reminder/offReminder.ts';
import { createExpansionSwitch } from './expansionSwitch.ts';

const WARNING_AFTER_MS = 1000;

/** Expansion follows the store's flag while this is there, and the user is reminded that it is off. */
export const [ExpansionControl, useExpansionControl] = shareHook(function expansionControl() {
  const store = useWindowStore();
  const [question, setQuestion] = useState({ open: false, background: false });
  const [reminder] = useState(() =>
    createOffReminder(store, () => setQuestion({ open: true, background: !document.hasFocus() })),
  );
  const [control] = useState(() =>
    createExpansionSwitch(store, { switchedOffByUser: reminder.switchedOffByUser }),
  );
  // The first picture already shows how the switch stands.
  useLayoutEffect(control.start, []);
  useEffect(reminder.start, []);
  const on = useShared((state) => state.generalReducer.watchResources);
  const [warning, setWarning] = useState<SnackbarRequest | null>(null);
  useEffect(() => {
    let isCurrent = true;
    // Asked once the main process has tried to switch.
    const timer = setTimeout(async () => {
      const found = on ? await ask('readExpansionWarning', undefined, null) : null;
      if (!isCurrent) return;
      setWarning(found);
      if (found)
        store.dispatch(setSnackbarMessage(textOr(found.messageKey ?? '', found.message), found.type));
    }, WARNING_AFTER_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [on, store]);
  const closeQuestion = () => setQuestion((shown) => ({ ...shown, open: false }));
  // The answer may come from elsewhere, as from the tray. The question must not wait for the next time that it is off.
  useEffect(() => {
    if (on) setQuestion((shown) => ({ ...shown, open: false }));
  }, [on]);
  return { click: control.click, warning, reminder, question, closeQuestion };
});
