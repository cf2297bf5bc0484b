import { useCallback, useEffect, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import type { Id } from '#shared/records.ts';
import { createAICommand, getAICommand, updateAICommand } from './aiCommandActions.ts';
import { CommandForm } from './CommandForm.tsx';

interface ModalData {
  id?: Id;
  onDone?: () => void;
}

const useModalData = () => useDashboard((state) => state.modalReducer.data) as ModalData;

export const CreateTandrivelCommandModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { onDone } = useModalData();
  return (
    <CommandForm
      title={t('aiCommandsScreen.createCommandTitle')}
      submitLabel={t('common.create')}
      failedKey="aiCommandsScreen.errorCreating"
      save={(body) => dispatch(createAICommand(body))}
      onDone={onDone}
    />
  );
};

export const EditTandrivelCommandModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { id = '', onDone } = useModalData();
  const current = useDashboard((state) => state.aiCommandsReducer.current);
  const [failed, setFailed] = useState(false);
  const load = useCallback(async () => {
    setFailed(false);
    setFailed(!(await dispatch(getAICommand(id))));
  }, [dispatch, id]);
  useEffect(() => void load(), [load]);

  const title = t('aiCommandsScreen.editCommandTitle');
  if (failed || !current || String(current.id) !== String(id))
    return <DialogFrame title={title}>{failed ? <ErrorState onRetry={load} /> : <Loader />}</DialogFrame>;
  return (
    <CommandForm
      key={current.id}
      title={title}
      submitLabel={t('common.save')}
      failedKey="aiCommandsScreen.errorUpdating"
      command={current}
      save={(_, changes) => dispatch(updateAICommand(id, changes))}
      onDone={onDone}
    />
  );
};
