/** A look at what one's AI commands do and which keys run them, from any screen. */
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import Typography from '@mui/material/Typography';
import { type ReactNode, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { HotkeyDisplay } from '#renderer/ui/HotkeyDisplay.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import type { AICommand } from '#shared/records.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { keybindsOf } from './commandKeys.ts';

const matches = ({ name, command }: AICommand, query: string) =>
  !query.trim() || [name, command].some((text) => text?.toLowerCase().includes(query.toLowerCase()));

const Shortcut = ({ command }: { command: AICommand }) => {
  const t = useTranslate();
  const [keybind] = keybindsOf(command);
  return keybind ? (
    <HotkeyDisplay hotkey={appUtils.replaceCtrlWithCommandOnMacOs(keybind)} />
  ) : (
    <Typography color="textSecondary">{t('aiCommandsScreen.noShortcut')}</Typography>
  );
};

const Execution = ({ invokingImediately, billingType }: AICommand) => {
  const t = useTranslate();
  if (!invokingImediately) return null;
  const payer = billingType === 'company' ? 'companyBilling' : 'userBilling';
  return (
    <Box sx={{ display: 'flex', gap: 0.5 }}>
      <Chip size="small" color="primary" label={t('aiCommandsScreen.immediatelyInvoked')} />
      <Chip size="small" label={t(`aiCommandsScreen.${payer}`)} />
    </Box>
  );
};

const titleOf = ({ name, command }: AICommand, unnamed: string) => name || command || unnamed;
const hasOwnPrompt = ({ name, command }: AICommand) => Boolean(command) && Boolean(name) && command !== name;

const Details = ({ command, onClose }: { command: AICommand; onClose(): void }) => {
  const t = useTranslate();
  const part = (label: TextIn<'aiCommandsScreen'>, content: ReactNode) => (
    <Box sx={{ mb: 2 }}>
      <Typography variant="caption" color="primary" component="h3" sx={{ m: 0, fontWeight: 700 }}>
        {t(`aiCommandsScreen.${label}`)}
      </Typography>
      {content}
    </Box>
  );
  return (
    <Dialog open onClose={onClose} fullWidth maxWidth="sm" sx={{ zIndex: 1600 }}>
      <DialogTitle>{t('aiCommandsScreen.commandDetails')}</DialogTitle>
      <DialogContent sx={{ whiteSpace: 'pre-wrap' }}>
        {part('columnName', titleOf(command, t('aiCommandsScreen.unnamedCommand')))}
        {hasOwnPrompt(command) && part('columnCommand', command.command)}
        {part('shortcut', <Shortcut command={command} />)}
        {part(
          'execution',
          command.invokingImediately ? <Execution {...command} /> : t('aiCommandsScreen.manualExecutionNote'),
        )}
      </DialogContent>
      <DialogActions>
        <AppButton className="main-btn-secondary" onClick={onClose}>
          {t('common.close')}
        </AppButton>
      </DialogActions>
    </Dialog>
  );
};

const takeFocus = (field: HTMLInputElement | null) => field?.focus();

export const AICommandsListModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { list, loader } = useDashboard((state) => state.aiCommandsReducer);
  const ofAccount = useShared((state) => state.usersReducer.user?.aiCommands);
  const [query, setQuery] = useState('');
  const [shown, setShown] = useState<AICommand | null>(null);
  const commands = (ofAccount?.length ? ofAccount : list).filter((command) => matches(command, query));
  const close = () => void dispatch(toggleGlobalModal({ opened: false }));

  return (
    <DialogFrame
      title={t('aiCommandsScreen.yourAICommands')}
      lead={t('aiCommandsScreen.manageCommandsSubtitle')}
      closeLabel={t('common.close')}
      width={720}
      actions={
        <AppButton className="main-btn-secondary" onClick={close}>
          {t('common.close')}
        </AppButton>
      }
    >
      <SearchField
        value={query}
        onSearch={setQuery}
        label={t('aiCommandsScreen.searchCommands')}
        inputRef={takeFocus}
        sx={{ width: '100%' }}
      />
      {loader && <Loader />}
      {!loader && !commands.length && (
        <EmptyState title={t('aiCommandsScreen.noCommandsFound')}>
          {t('aiCommandsScreen.createFirstToGetStarted')}
        </EmptyState>
      )}
      <Box component="ul" sx={{ display: 'flex', flexDirection: 'column', gap: 1, my: 2, p: 0 }}>
        {!loader &&
          commands.map((command) => (
            <Box
              key={command.id}
              component="li"
              sx={{
                display: 'flex',
                alignItems: 'center',
                gap: 2,
                px: 2,
                py: 1.5,
                border: 1,
                borderColor: 'divider',
                borderRadius: 1.2,
              }}
            >
              <Box sx={{ flex: 1, minWidth: 0 }}>
                <Typography noWrap title={command.name} sx={{ fontWeight: 700 }}>
                  {titleOf(command, t('aiCommandsScreen.unnamedCommand'))}
                </Typography>
                {hasOwnPrompt(command) && (
                  <Typography noWrap color="textSecondary">
                    {command.command}
                  </Typography>
                )}
                <Execution {...command} />
              </Box>
              <Shortcut command={command} />
              <Button onClick={() => setShown(command)}>{t('aiCommandsScreen.show')}</Button>
            </Box>
          ))}
      </Box>
      {shown && <Details command={shown} onClose={() => setShown(null)} />}
    </DialogFrame>
  );
};
