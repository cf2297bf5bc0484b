import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { type ReactNode, useEffect } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { changesBetween } from '#shared/changesBetween.ts';

/** Whoever has pressed a button below a long form must see why nothing was saved. */
const show = (notice: HTMLElement | null) => notice?.scrollIntoView?.({ block: 'nearest' });

/** Above the fields: what the next save would replace, so that nobody's text is lost unseen. */
export const NewerNotice = ({ children }: { children: ReactNode }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  // The server's own words would lie above it.
  useEffect(() => void dispatch(setSnackbarMessage(null)), [dispatch]);
  return (
    <Alert ref={show} severity="warning" sx={{ mb: 2, '& .MuiAlert-message': { flex: 1, minWidth: 0 } }}>
      <Typography>{t('common.conflictExplained')}</Typography>
      <Box
        dir="auto"
        sx={{
          maxHeight: 180,
          overflow: 'auto',
          mt: 1,
          p: 1.5,
          border: 1,
          borderColor: 'divider',
          borderRadius: 1,
          whiteSpace: 'pre-wrap',
          overflowWrap: 'anywhere',
        }}
      >
        {children}
      </Box>
    </Alert>
  );
};

interface FieldsProps {
  newer: object;
  /** What the form holds. */
  values: object;
}

/** For records of a few fields: the texts that differ from those in the form. */
export const NewerFields = ({ newer, values }: FieldsProps) => (
  <NewerNotice key={JSON.stringify(newer)}>
    {Object.entries(changesBetween(values, newer))
      .filter(([name, text]) => name in values && typeof text === 'string' && text)
      .map(([name, text]) => (
        <div key={name}>{text as string}</div>
      ))}
  </NewerNotice>
);
