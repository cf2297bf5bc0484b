import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { proposedHtml } from '#renderer/snippets/editor/snippetHtml.ts';
import { SnippetView } from '#renderer/snippets/SnippetView.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import type { Asking } from './chatController.ts';

interface Props {
  onClose(): void;
  context: Asking['context'];
  before: string;
  after: string;
}

/** The snippet as it is and as the AI would have it, side by side. */
export const AIDiffEntry = ({ onClose, context, before, after }: Props) => {
  const t = useTranslate();
  const { type, language, theme, tabSize } = context;
  const column = (label: string, value: string) => (
    <Box component="section" sx={{ minWidth: 0 }}>
      <Typography component="h3" variant="h6" sx={{ mb: 1 }}>
        {label}
      </Typography>
      <Box sx={{ p: 2, border: 1, borderColor: 'divider', borderRadius: 1.2 }}>
        <SnippetView
          resource={{
            type,
            value: type === 'text' ? proposedHtml(value) : value,
            language: language ?? null,
            theme: theme ?? null,
            tabSize: tabSize ?? null,
          }}
        />
      </Box>
    </Box>
  );
  return (
    <Dialog
      open
      onClose={onClose}
      sx={{ zIndex: 1600 }}
      slotProps={{ paper: { sx: { width: '90vw', height: '90vh', maxWidth: 'none' } } }}
      onKeyDown={(event) => event.stopPropagation()}
    >
      <DialogTitle sx={{ display: 'flex', alignItems: 'center' }}>
        <Box sx={{ flex: 1 }}>{t('aiDiff.title')}</Box>
        <IconButton aria-label={t('common.closeAria')} onClick={onClose}>
          <Close />
        </IconButton>
      </DialogTitle>
      <DialogContent sx={{ display: 'grid', gridTemplateColumns: '1fr 1fr', gap: 3, alignContent: 'start' }}>
        {column(t('aiDiff.before'), before)}
        {column(t('aiDiff.afterAI'), after)}
      </DialogContent>
      <DialogActions>
        <AppButton className="main-btn-secondary" onClick={onClose}>
          {t('common.close')}
        </AppButton>
      </DialogActions>
    </Dialog>
  );
};
