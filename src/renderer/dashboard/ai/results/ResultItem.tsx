import BookmarkAddOutlined from '@mui/icons-material/BookmarkAddOutlined';
import ContentCopy from '@mui/icons-material/ContentCopy';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import OpenInFull from '@mui/icons-material/OpenInFull';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import type { ResultHistoryEntry } from '#shared/records.ts';
import { featureIcon, formatCreditsLabel, formatDateTime, modelTierLabel } from '../usage/usageDisplay.ts';
import { oneLine, previewOf, promptOf } from './preview.ts';

const PROMPT_LENGTH = 160;
const ANSWER_LENGTH = 400;

interface Props {
  result: ResultHistoryEntry;
  onShow(title: string): void;
  onCopy(): void;
  onSave(): void;
  onDelete(): void;
}

const Tag = ({ children }: { children: string }) => (
  <Typography component="span" variant="caption" color="primary" sx={{ mr: 1, fontWeight: 700 }}>
    {children}
  </Typography>
);

export const ResultItem = ({ result, onShow, onCopy, onSave, onDelete }: Props) => {
  const { t, locale } = useLocale();
  const { featureType, commandName, createdAt, model, credits, inputText, outputText } = result;
  const title = commandName || t('usage.aiCommand');
  const prompt = promptOf(result);
  const facts = [
    formatDateTime(createdAt, locale),
    modelTierLabel(model, t),
    credits !== null && formatCreditsLabel(credits, t),
  ];
  const isLong = [inputText, outputText].some((text) => oneLine(text).length > PROMPT_LENGTH);
  return (
    <Box
      component="li"
      sx={{ display: 'flex', gap: 2, p: 2, border: 1, borderColor: 'divider', borderRadius: '16px' }}
    >
      <Box component="span" aria-hidden sx={{ width: 28, fontSize: '2rem', textAlign: 'center' }}>
        {featureIcon(featureType)}
      </Box>
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <Box sx={{ display: 'flex', gap: 1 }}>
          <Box sx={{ flex: 1, minWidth: 0 }}>
            <Typography component="h3" sx={{ fontWeight: 700 }} noWrap>
              {title}
            </Typography>
            <Typography variant="caption" color="textSecondary" component="div">
              {facts.filter(Boolean).join(' - ')}
            </Typography>
          </Box>
          <Box sx={{ flex: 'none' }}>
            {isLong && (
              <RowAction label={t('usage.showFullText')} onPress={() => onShow(title)}>
                <OpenInFull />
              </RowAction>
            )}
            <RowAction label={t('usage.copy')} onPress={onCopy}>
              <ContentCopy />
            </RowAction>
            <RowAction label={t('usage.saveAsSnippet')} onPress={onSave}>
              <BookmarkAddOutlined />
            </RowAction>
            <RowAction label={t('usage.deleteResult')} onPress={onDelete}>
              <DeleteOutlined color="error" />
            </RowAction>
          </Box>
        </Box>
        {prompt && (
          <Typography title={oneLine(prompt)} color="textSecondary" sx={{ mt: 0.5 }}>
            <Tag>{t('usage.recentResults.youAsked')}</Tag>
            {previewOf(prompt, PROMPT_LENGTH)}
          </Typography>
        )}
        <Typography sx={{ mt: 0.5 }}>
          {prompt && <Tag>{t('usage.recentResults.aiAnswer')}</Tag>}
          {previewOf(outputText, ANSWER_LENGTH)}
        </Typography>
      </Box>
    </Box>
  );
};
