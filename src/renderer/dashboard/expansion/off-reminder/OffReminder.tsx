import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useDialogTurn } from '#renderer/ui/turns.ts';
import { useExpansionControl } from '../switch/expansionControl.ts';
import { OffReminderDialog } from './OffReminderDialog.tsx';
import { requestTurnOn } from './turnOnRequest.ts';

/** Asks whether expansion should come back on. */
export const OffReminder = () => {
  const { reminder, question, closeQuestion } = useExpansionControl();
  const on = useShared((state) => state.generalReducer.watchResources);
  const mayRemind = useDialogTurn('offReminder', question.open && !on);
  const answer = (run: () => void) => () => {
    closeQuestion();
    run();
  };
  return (
    <OffReminderDialog
      {...question}
      open={mayRemind}
      onTurnOn={answer(() => requestTurnOn('dialog'))}
      onNotNow={answer(reminder.notNow)}
      onDontRemind={answer(() => void reminder.stopReminding())}
    />
  );
};
