import { useTranslate } from '#renderer/foundation/translation.tsx';
import { ReminderDialog } from '#renderer/ui/ReminderDialog.tsx';

interface Props {
  open: boolean;
  /** The user is in another application. */
  background?: boolean;
  onTurnOn(): void;
  onNotNow(): void;
  onDontRemind(): void;
}

export const OffReminderDialog = ({ onTurnOn, onNotNow, onDontRemind, ...shown }: Props) => {
  const t = useTranslate();
  return (
    <ReminderDialog
      {...shown}
      title={t('offReminder.modalTitle')}
      body={t('offReminder.modalBody')}
      choices={[
        { label: t('offReminder.dontRemind'), choose: onDontRemind },
        { label: t('offReminder.notNow'), choose: onNotNow },
        { label: t('offReminder.turnOn'), choose: onTurnOn },
      ]}
      onClose={onNotNow}
    />
  );
};
