/** "AI Commands": what an AI does with a marked text at the press of a key. */
import Add from '@mui/icons-material/Add';
import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Tooltip from '@mui/material/Tooltip';
import { useCallback, useEffect, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useServerOffers } from '#renderer/dashboard/data/useServerOffers.ts';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { ConfirmDialog } from '#renderer/ui/ConfirmDialog.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { QuantityProgressBar } from '#renderer/ui/QuantityProgressBar.tsx';
import type { AICommand } from '#shared/records.ts';
import { deleteAICommand, getAICommands, resetAICommands } from './aiCommandActions.ts';
import { CreateTandrivelCommandModalWrapper, EditTandrivelCommandModalWrapper } from './CommandModals.tsx';
import { CommandTable } from './CommandTable.tsx';
import { keybindsOf, MAX_COMMANDS } from './commandKeys.ts';

/** More than there can be: one page holds them all. */
const PAGE_SIZE = 60;

const AICommandsPage = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { list, total, loader } = useDashboard((state) => state.aiCommandsReducer);
  const ofAccount = useShared((state) => state.usersReducer.user?.aiCommands);
  const [deleting, setDeleting] = useState<AICommand | null>(null);
  /** The list could not be read; a command that was refused says so in its form. */
  const [failed, setFailed] = useState(false);
  const hasModel = useServerOffers().ai;
  const isFull = total >= MAX_COMMANDS;

  const refresh = useCallback(async () => {
    setFailed(!(await dispatch(getAICommands({ page: 0, pageSize: PAGE_SIZE, infiniteScroll: false }))));
  }, [dispatch]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the account is read again when another computer has changed one
  useEffect(() => void refresh(), [refresh, ofAccount]);
  useEffect(() => () => void dispatch(resetAICommands()), [dispatch]);

  const create = () =>
    void dispatch(
      toggleGlobalModal({
        opened: true,
        component: CreateTandrivelCommandModalWrapper,
        data: { onDone: refresh },
      }),
    );
  const edit = ({ id }: AICommand) =>
    void dispatch(
      toggleGlobalModal({
        opened: true,
        component: EditTandrivelCommandModalWrapper,
        data: { id, onDone: refresh },
      }),
    );

  const createButton = (
    <Tooltip title={isFull ? t('aiCommandsScreen.maxCommandsReached') : ''}>
      <span>
        <AppButton className="main-btn-primary" icon={<Add />} disabled={isFull} onClick={create}>
          {t('aiCommandsScreen.createCommand')}
        </AppButton>
      </span>
    </Tooltip>
  );

  const question = (command: AICommand) => {
    const keybinds = keybindsOf(command).map(appUtils.replaceCtrlWithCommandOnMacOs).join(', ');
    const namePart = command.name ? ` "${command.name}"` : '';
    return {
      title: `⛔️ ${t('aiCommandsScreen.deleteConfirmTitle', { name: command.name })}`,
      content: t(`aiCommandsScreen.deleteConfirmContent${keybinds ? '' : 'NoKeybinds'}`, {
        namePart,
        keybinds,
      }),
    };
  };

  const content = () => {
    if (list.length) return <CommandTable commands={list} onEdit={edit} onDelete={setDeleting} />;
    if (loader) return <Loader />;
    if (failed) return <ErrorState onRetry={refresh} />;
    return (
      <EmptyState
        icon={<AutoAwesomeOutlined />}
        title={t('aiCommandsScreen.noCommandsYet')}
        action={createButton}
      >
        {t('aiCommandsScreen.hintSelectText')}
      </EmptyState>
    );
  };

  return (
    <Box>
      <PageHeader
        title={t('nav.aiCommandsScreen')}
        lead={list.length > 0 && t('aiCommandsScreen.hintSelectText')}
        actions={
          list.length > 0 && (
            <>
              <QuantityProgressBar
                loader={loader}
                value={total}
                max={MAX_COMMANDS}
                entity={t('aiCommandsScreen.entityCommands')}
              />
              {createButton}
            </>
          )
        }
      />
      {!hasModel && (
        <Alert severity="warning" sx={{ mb: 2 }}>
          {t('aiCommandsScreen.noModel')}
        </Alert>
      )}
      {content()}
      {deleting && (
        <ConfirmDialog
          open
          {...question(deleting)}
          execute={() => dispatch(deleteAICommand(deleting.id))}
          callback={refresh}
          onClose={() => setDeleting(null)}
        />
      )}
    </Box>
  );
};

export default AICommandsPage;
