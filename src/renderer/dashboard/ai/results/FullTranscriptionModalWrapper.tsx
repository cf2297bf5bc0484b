import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { useCopyResult } from './useCopyResult.ts';

export interface FullTextData {
  title?: string;
  inputText?: string;
  transcribedText?: string;
}

/** What an AI run was given and what came of it, whole. */
export const FullTranscriptionModalWrapper = () => {
  const t = useTranslate();
  const copy = useCopyResult();
  const data = useShared((state) => state.modalReducer.data) as FullTextData | undefined;
  const { title, inputText, transcribedText = '' } = data ?? {};

  const part = (text: string) => (
    <Box sx={{ whiteSpace: 'pre-wrap', border: 1, borderColor: 'divider', borderRadius: 1, p: 2 }}>
      {text}
    </Box>
  );
  const heading = (label: string) => (
    <Typography component="h3" variant="h6" sx={{ mb: 1, '* + &': { mt: 3 } }}>
      {label}
    </Typography>
  );
  return (
    <DialogFrame
      title={title || t('fullTranscription.title')}
      closeLabel={t('fullTranscription.closeAria')}
      width={760}
      actions={
        <AppButton className="main-btn-primary" onClick={() => void copy(transcribedText)}>
          {t('usage.copy')}
        </AppButton>
      }
    >
      {inputText && (
        <>
          {heading(t('usage.recentResults.input'))}
          {part(inputText)}
          {heading(t('usage.recentResults.result'))}
        </>
      )}
      {part(transcribedText)}
    </DialogFrame>
  );
};
