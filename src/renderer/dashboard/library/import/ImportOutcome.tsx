import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useLocale } from '#renderer/foundation/translation.tsx';
import type { ImportCommitResult } from '#renderer/snippets/snippetImport.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { TriggerChips } from './NoteWithTriggers.tsx';

interface Props {
  result: ImportCommitResult;
  /** How many starter snippets made way. */
  replaced: number;
}

export const ImportOutcome = ({ result, replaced }: Props) => {
  const { t, number } = useLocale();
  const { imported = 0, skippedExisting = 0, skippedDuplicate = 0, failed = 0, failedTriggers = [] } = result;
  const line = (key: TextIn<'importSnippets'>, count: number) =>
    count > 0 && <Typography color="textSecondary">{t(`importSnippets.${key}`, { count })}</Typography>;
  return (
    <Box role="status" sx={{ display: 'grid', gap: 1, justifyItems: 'center', py: 4, textAlign: 'center' }}>
      <Box aria-hidden sx={{ color: 'primary.main', '& svg': { fontSize: '4.8rem' } }}>
        {imported ? <CheckCircleOutlined /> : <InfoOutlined />}
      </Box>
      <Typography variant="h5" component="p">
        {imported
          ? t('importSnippets.imported', { count: number(imported) })
          : t('importSnippets.importedNone')}
      </Typography>
      {imported > 0 && line('replacedSamples', replaced)}
      {line('skippedExisting', skippedExisting)}
      {line('skippedDuplicate', skippedDuplicate)}
      {line('failedRows', failed)}
      <TriggerChips triggers={failedTriggers} total={failed} />
    </Box>
  );
};
