import DeleteForeverOutlined from '@mui/icons-material/DeleteForeverOutlined';
import RestoreOutlined from '@mui/icons-material/RestoreOutlined';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { RowAction } from './RowAction.tsx';

interface Props {
  name: string;
  onRemove(): void;
  onRestore(): void;
}

/** Out of the trash, one way or the other. */
export const TrashActions = ({ name, onRemove, onRestore }: Props) => {
  const t = useTranslate();
  return (
    <>
      <RowAction label={t('manageResources.permanentlyDelete')} of={name} onPress={onRemove}>
        <DeleteForeverOutlined />
      </RowAction>
      <RowAction label={t('manageResources.restore')} of={name} onPress={onRestore}>
        <RestoreOutlined />
      </RowAction>
    </>
  );
};
