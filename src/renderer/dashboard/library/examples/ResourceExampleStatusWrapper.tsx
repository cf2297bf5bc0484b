import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Chip from '@mui/material/Chip';
import { type ResourceExample, STATUS_TEXTS } from '#renderer/dashboard/data/exampleRecords.ts';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { DeclinedReasonModalWrapper } from './DeclinedReasonModalWrapper.tsx';
import { ExampleCard } from './ExampleCard.tsx';

const PendingResourceExampleModalWrapper = lazyComponent(
  async () => (await import('./PendingResourceExampleModalWrapper.tsx')).PendingResourceExampleModalWrapper,
);

const COLORS = { pending: 'warning', declined: 'error', active: 'success' } as const;

interface Props {
  example: ResourceExample;
  onDelete(): void;
  onSaved(): void;
}

/** An example of the user's own, with where it stands. */
export const ResourceExampleStatusWrapper = ({ example, onDelete, onSaved }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { status, name } = example;
  const open = () =>
    void dispatch(
      toggleGlobalModal({
        opened: true,
        component: PendingResourceExampleModalWrapper,
        data: { example, onSaved },
      }),
    );
  const showReason = () =>
    void dispatch(
      toggleGlobalModal({ opened: true, component: DeclinedReasonModalWrapper, data: { example } }),
    );
  return (
    <ExampleCard
      className={`ResourceExampleStatusWrapper ${status}`}
      example={example}
      onOpen={open}
      chips={<Chip size="small" color={COLORS[status]} label={t(STATUS_TEXTS[status])} />}
      actions={
        <>
          {status === 'declined' && (
            <>
              <AppButton className="main-btn-secondary main-btn-size-small" onClick={showReason}>
                {t('resourceCenter.seeDeclinedReason')}
              </AppButton>
              <AppButton className="main-btn-primary main-btn-size-small" onClick={open}>
                {t('resourceCenter.retry')}
              </AppButton>
            </>
          )}
          {status === 'pending' && (
            <>
              <RowAction label={t('common.edit')} of={name} onPress={open}>
                <EditOutlined />
              </RowAction>
              <RowAction label={t('common.delete')} of={name} onPress={onDelete}>
                <DeleteOutlined />
              </RowAction>
            </>
          )}
        </>
      }
    />
  );
};
