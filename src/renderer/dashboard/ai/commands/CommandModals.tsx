import { useCallback, useEffect, useRef, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import type { Changes } from '#renderer/foundation/apiClient.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { changesBetween } from '#shared/changesBetween.ts';
import type { Id } from '#shared/records.ts';
import { type CommandBody, createAICommand, getAICommand, updateAICommand } from './aiCommandActions.ts';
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
  const [formId] = useState(() => crypto.randomUUID());
  const wasTried = useRef(false);

  const create = async (body: CommandBody, { expectedUpdatedAt }: Changes<CommandBody>) => {
    const isFirst = !wasTried.current;
    wasTried.current = true;
    const reply = await dispatch(createAICommand(body, formId));
    if (isFirst) return reply;
    // An earlier try, whose answer got lost, may have made it of what the form held then.
    const { id, createdAt, ...made } = reply.data.data;
    const version = expectedUpdatedAt ?? createdAt;
    const changes = { ...changesBetween(made, body), ...(version && { expectedUpdatedAt: version }) };
    return dispatch(updateAICommand(id, changes));
  };
  return (
    <CommandForm
      title={t('aiCommandsScreen.createCommandTitle')}
      submitLabel={t('common.create')}
      failedKey="aiCommandsScreen.errorCreating"
      save={create}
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
