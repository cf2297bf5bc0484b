import { useEffect, useState } from 'react';
import { useShared, useWindowStore } from '#renderer/foundation/storeHooks.ts';
import { shareHook } from '#renderer/ui/shareHook.tsx';
import { createOffReminder } from '../off-reminder/offReminder.ts';
import { createExpansionSwitch } from './expansionSwitch.ts';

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
  useEffect(control.start, []);
  useEffect(reminder.start, []);
  const closeQuestion = () => setQuestion((shown) => ({ ...shown, open: false }));
  const on = useShared((state) => state.generalReducer.watchResources);
  // The answer may come from elsewhere, as from the tray. The question must not wait for the next time that it is off.
  useEffect(() => {
    if (on) setQuestion((shown) => ({ ...shown, open: false }));
  }, [on]);
  return { click: control.click, reminder, question, closeQuestion };
});
