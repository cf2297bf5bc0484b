import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import type { ResourceExample } from '#renderer/dashboard/data/exampleRecords.ts';
import { hasRole } from '#renderer/foundation/account.ts';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { ExampleCard } from './ExampleCard.tsx';

const AddResourceExampleModalWrapper = lazyComponent(
  async () => (await import('./AddResourceExampleModalWrapper.tsx')).AddResourceExampleModalWrapper,
);

interface Props {
  example: ResourceExample;
  onDelete(): void;
}

/** An accepted example, which everybody may take. */
export const ResourceExampleWrapper = ({ example, onDelete }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const isAdmin = hasRole(
    useShared((state) => state.usersReducer.user),
    'ROLE_ADMIN',
  );
  const open = () =>
    void dispatch(
      toggleGlobalModal({
        opened: true,
        component: AddResourceExampleModalWrapper,
        data: { ...example },
        // The form asks before it throws away what was typed.
        preventEscapeKeyDown: true,
      }),
    );
  return (
    <ExampleCard
      className="ResourceExampleWrapper"
      example={example}
      onOpen={open}
      actions={
        <>
          {isAdmin && (
            <RowAction label={t('common.delete')} of={example.name} onPress={onDelete}>
              <DeleteOutlined />
            </RowAction>
          )}
          <AppButton className="main-btn-secondary main-btn-size-small" onClick={open}>
            {t('resourceCenter.previewAndAdd')}
          </AppButton>
        </>
      }
    />
  );
};
