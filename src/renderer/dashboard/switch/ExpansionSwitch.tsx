import Switch from '@mui/material/Switch';
import Tooltip from '@mui/material/Tooltip';
import { useEffect, useState } from 'react';
import { useShared, useWindowStore } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import { useDialogTurn } from '../frame/dialogTurns.ts';
import { OffReminderDialog } from '../off-reminder/OffReminderDialog.tsx';
import { createOffReminder } from '../off-reminder/offReminder.ts';
import { requestTurnOn } from '../off-reminder/turnOnRequest.ts';
import { createExpansionSwitch } from './expansionSwitch.ts';

const closed = (dialog: { open: boolean; background: boolean }) => ({ ...dialog, open: false });

/** Belongs into the header, once: while it is shown, expansion follows the store's flag. */
export const ExpansionSwitch = () => {
  const t = useTranslate();
  const store = useWindowStore();
  const [dialog, setDialog] = useState({ open: false, background: false });
  const [reminder] = useState(() =>
    createOffReminder(store, () => setDialog({ open: true, background: !document.hasFocus() })),
  );
  const [control] = useState(() =>
    createExpansionSwitch(store, { switchedOffByUser: reminder.switchedOffByUser }),
  );
  useEffect(control.start, []);
  useEffect(reminder.start, []);
  const on = useShared((state) => state.generalReducer.watchResources);
  const mayRemind = useDialogTurn('offReminder', dialog.open && !on);
  // The answer may come from elsewhere, as from the tray. The question must not wait for the next time that it is off.
  useEffect(() => {
    if (on) setDialog(closed);
  }, [on]);

  const answer = (run: () => void) => () => {
    setDialog(closed);
    run();
  };
  return (
    <>
      <Tooltip title={on ? '' : t('header.clickSwitchToActivate')}>
        <Switch
          checked={on}
          onChange={() => void control.click()}
          slotProps={{ input: { 'aria-label': t('header.activateTandrivel') } }}
        />
      </Tooltip>
      <OffReminderDialog
        {...dialog}
        open={mayRemind}
        onTurnOn={answer(() => requestTurnOn('dialog'))}
        onNotNow={answer(reminder.notNow)}
        onDontRemind={answer(() => void reminder.stopReminding())}
      />
    </>
  );
};
