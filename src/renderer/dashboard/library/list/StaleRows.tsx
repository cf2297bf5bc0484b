import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { useServerReturn } from '#renderer/ui/useServerReturn.ts';

/** Above rows from before: they would pass for the answer to a new search. */
export const StaleRows = ({ onRetry }: { onRetry(): void }) => {
  const t = useTranslate();
  useServerReturn(onRetry);
  return (
    <Alert
      severity="error"
      action={
        <Button color="inherit" size="small" onClick={onRetry}>
          {t('common.reload')}
        </Button>
      }
      sx={{ flex: 'none', mb: 1.5, py: 0 }}
    >
      {t('manageResources.rowsFromBefore')}
    </Alert>
  );
};
