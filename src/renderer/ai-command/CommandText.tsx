import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useEffect, useRef, useState } from 'react';
import { windowBridge } from '#renderer/foundation/bridge.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { QuickActions } from './QuickActions.tsx';

/** The prompt of a saved command: its beginning, and the whole of it in a dialog. */
export const SavedCommand = ({ command }: { command: string }) => {
  const t = useTranslate();
  const [opened, setOpened] = useState(false);
  const close = () => setOpened(false);
  return (
    <Box>
      <ButtonBase
        onClick={() => setOpened(true)}
        sx={{ display: 'block', width: '100%', typography: 'body1', textAlign: 'start', borderRadius: 1 }}
      >
        <Typography component="span" color="primary" sx={{ fontSize: '1.3rem', fontWeight: 700 }}>
          {t('aiCommandWindow.command')}{' '}
          <Box component="span" sx={{ color: 'text.secondary', fontWeight: 400 }}>
            {t('aiCommandWindow.commandClickHint')}
          </Box>
        </Typography>
        <Box sx={{ maxHeight: '6em', overflowY: 'auto', whiteSpace: 'pre-wrap' }}>{command}</Box>
      </ButtonBase>
      <Dialog open={opened} onClose={close} fullWidth maxWidth="sm">
        <DialogTitle>{t('aiCommand.fullCommand')}</DialogTitle>
        <DialogContent sx={{ whiteSpace: 'pre-wrap' }}>{command}</DialogContent>
        <DialogActions>
          <AppButton className="main-btn-secondary" onClick={close}>
            {t('common.close')}
          </AppButton>
        </DialogActions>
      </Dialog>
    </Box>
  );
};

interface Props {
  text: string;
  onChange(text: string): void;
  onRun(): void;
  /** Each new opening of the window brings the keyboard here. */
  opening: unknown;
  busy: boolean;
  quickActionsLocked: boolean;
}

/** Where the command for AI Enhance is written. */
export const EnhanceCommand = ({ text, onChange, onRun, opening, busy, quickActionsLocked }: Props) => {
  const t = useTranslate();
  const field = useRef<HTMLTextAreaElement>(null);
  const isMacOs = windowBridge()?.isMacOs === true;

  // biome-ignore lint/correctness/useExhaustiveDependencies: it asks for the keyboard, whatever it is
  useEffect(() => {
    const timer = setTimeout(() => field.current?.focus());
    return () => clearTimeout(timer);
  }, [opening]);

  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', gap: 1 }}>
      <TextField
        multiline
        fullWidth
        minRows={2}
        maxRows={5}
        inputRef={field}
        label={t('aiCommandWindow.inputLabel')}
        placeholder={t('aiCommand.placeholder')}
        helperText={t(isMacOs ? 'aiCommand.pressCmdEnter' : 'aiCommand.pressCtrlEnter')}
        value={text}
        disabled={busy}
        onChange={({ target }) => onChange(target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || !(isMacOs ? event.metaKey : event.ctrlKey)) return;
          if (event.nativeEvent.isComposing) return;
          event.preventDefault();
          onRun();
        }}
      />
      <QuickActions
        disabled={quickActionsLocked}
        onChoose={(command) => {
          onChange(command);
          field.current?.focus();
        }}
      />
    </Box>
  );
};
