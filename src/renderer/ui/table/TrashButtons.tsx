import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '../AppButton.tsx';

interface Props {
  /** How many rows are ticked, and what the button for them says. */
  selected: number;
  selectedText: string;
  onDeleteSelected(): void;
  canClear: boolean;
  onClear(): void;
  busy?: boolean;
}

/** What empties a trash, in part or whole. */
export const TrashButtons = (props: Props) => {
  const { selected, selectedText, onDeleteSelected, canClear, onClear, busy = false } = props;
  const t = useTranslate();
  return (
    <>
      {selected > 0 && (
        <AppButton className="main-btn-error" busy={busy} onClick={onDeleteSelected}>
          {selectedText}
        </AppButton>
      )}
      {canClear && (
        <AppButton className="main-btn-error" busy={busy} onClick={onClear}>
          {t('manageResources.clearTrash')}
        </AppButton>
      )}
    </>
  );
};
