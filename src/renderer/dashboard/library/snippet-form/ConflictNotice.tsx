import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SnippetView } from '#renderer/snippets/SnippetView.tsx';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';

/** Shows what the next save would replace, so that nobody's text is lost unseen. */
export const ConflictNotice = ({ newer }: { newer: Snippet }) => {
  const t = useTranslate();
  return (
    <Alert severity="warning" sx={{ '& .MuiAlert-message': { flex: 1, minWidth: 0 } }}>
      <Typography>{t('manageResources.conflictExplained')}</Typography>
      <Box
        sx={{
          maxHeight: 180,
          overflow: 'auto',
          mt: 1,
          p: 1.5,
          border: 1,
          borderColor: 'divider',
          borderRadius: 1,
        }}
      >
        <Typography variant="caption" color="text.secondary">
          {`${newer.prefix ?? ''}${newer.key} · ${newer.name}`}
        </Typography>
        <SnippetView resource={newer} />
      </Box>
    </Alert>
  );
};
