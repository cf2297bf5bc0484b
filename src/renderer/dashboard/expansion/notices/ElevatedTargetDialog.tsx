import { useTranslate } from '#renderer/foundation/translation.tsx';
import { ReminderDialog } from '#renderer/ui/ReminderDialog.tsx';

interface Props {
  open: boolean;
  /** The user is in another application. */
  background?: boolean;
  /** The restart has been asked for. */
  busy?: boolean;
  onRestart(): void;
  onNotNow(): void;
  onDontShow(): void;
}

/** Explains why nothing expands in a program that runs as administrator, and what helps. */
export const ElevatedTargetDialog = ({ onRestart, onNotNow, onDontShow, ...shown }: Props) => {
  const t = useTranslate();
  return (
    <ReminderDialog
      {...shown}
      title={t('elevatedTarget.title')}
      body={t('elevatedTarget.body')}
      choices={[
        { label: t('elevatedTarget.dontShow'), choose: onDontShow },
        { label: t('elevatedTarget.notNow'), choose: onNotNow },
        { label: t('common.restartAsAdmin'), choose: onRestart },
      ]}
      onClose={onNotNow}
    />
  );
};
