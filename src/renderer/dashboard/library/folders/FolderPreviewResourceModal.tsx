import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import Dialog from '@mui/material/Dialog';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { displayTriggerOf } from '#renderer/snippets/displayTriggerOf.ts';
import { SnippetView } from '#renderer/snippets/SnippetView.tsx';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { keyCapStyles } from '#renderer/ui/KeyCap.tsx';

interface Props {
  snippet: Snippet | null;
  onClose(): void;
}

const SnippetPreview = ({ snippet, onClose }: Props & { snippet: Snippet }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const trigger = displayTriggerOf(snippet, [snippet]);

  const copy = async () => {
    try {
      await navigator.clipboard.writeText(trigger);
      dispatch(setSnackbarMessage(t('common.keyIdentifierCopied'), 'success'));
    } catch (error) {
      console.error('[folders] the abbreviation could not be copied:', error);
    }
  };

  return (
    <Box className="FolderPreviewResourceModalWrapper" sx={{ p: 3 }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 2, mb: 2 }}>
        <Typography id="snippet-preview" variant="h6" component="h2" sx={{ flex: 1, minWidth: 0 }}>
          {t('common.snippetKeyIdentifierLabel')}{' '}
          <Box component="kbd" dir="auto" sx={keyCapStyles}>
            {trigger}
          </Box>
        </Typography>
        <AppButton className="main-btn-secondary" autoFocus onClick={() => void copy()}>
          {t('common.copyToClipboard')}
        </AppButton>
        <IconButton aria-label={t('common.closePreviewSnippetModalAria')} onClick={onClose}>
          <Close />
        </IconButton>
      </Box>
      <SnippetView resource={snippet} />
    </Box>
  );
};

/** Shows one snippet above the folders, which stay open when Escape closes it. */
export const FolderPreviewResourceModal = ({ snippet, onClose }: Props) => (
  <Dialog
    open={snippet !== null}
    onClose={onClose}
    onKeyDown={(event) => event.stopPropagation()}
    maxWidth="md"
    fullWidth
    aria-labelledby="snippet-preview"
  >
    {snippet && <SnippetPreview snippet={snippet} onClose={onClose} />}
  </Dialog>
);
