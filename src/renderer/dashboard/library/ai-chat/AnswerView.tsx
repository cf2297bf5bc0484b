import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import Typography from '@mui/material/Typography';
import { useLocale, useTranslate } from '#renderer/foundation/translation.tsx';
import { proposedHtml } from '#renderer/snippets/editor/snippetHtml.ts';
import { SnippetView } from '#renderer/snippets/SnippetView.tsx';
import type { AnswerMessage, Asking } from './chatController.ts';

interface Props {
  answer: AnswerMessage;
  context: Asking['context'];
  applied: boolean;
  busy: boolean;
  onApply(): void;
  onRevert(): void;
  onShowDiff(): void;
  onCopy(): void;
  onRetry(): void;
}

const Credits = ({ used, left }: Pick<AnswerMessage, 'used' | 'left'>) => {
  const { t, number, colon } = useLocale();
  if (!used) return null;
  return (
    <Typography variant="caption" color="textSecondary" sx={{ ml: 'auto' }}>
      {left !== null && <span title={`${number(left)} ${t('common.credits')}`}>{number(left)} · </span>}
      <span title={`${number(used)} ${t('common.creditsUsed')}`}>
        {t('common.used') + colon + number(used)}
      </span>
    </Typography>
  );
};

/** One answer: what the snippet would become, and what can be done with it. */
export const AnswerView = ({ answer, context, applied, busy, ...actions }: Props) => {
  const t = useTranslate();
  const { status, content, type, truncated } = answer;
  if (status === 'pending')
    return (
      <Box role="status" sx={{ display: 'grid', placeItems: 'center', minHeight: 120 }}>
        <CircularProgress size={28} aria-label={t('common.loading')} />
      </Box>
    );
  if (status === 'failed')
    return (
      <Alert
        severity="error"
        action={
          <Button
            size="small"
            color="inherit"
            disabled={busy}
            aria-label={t('aiChat.retryGeneratingThisMessage')}
            onClick={actions.onRetry}
          >
            {t('aiChat.retry')}
          </Button>
        }
      >
        {t('aiChat.errorMessage')}
      </Alert>
    );
  if (!content.trim()) return <Typography color="textSecondary">{t('aiChat.noContentReturned')}</Typography>;
  const value = type === 'text' ? proposedHtml(content) : content;
  const { language, theme, tabSize } = context;
  return (
    <>
      <Box sx={{ maxHeight: 320, overflow: 'auto' }}>
        <SnippetView
          resource={{
            type,
            value,
            language: language ?? null,
            theme: theme ?? null,
            tabSize: tabSize ?? null,
          }}
        />
      </Box>
      {truncated && <Alert severity="warning">{t('aiChat.truncatedWarning')}</Alert>}
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 0.5 }}>
        {/* One and the same button, which keeps the keyboard. The second click of a double one takes nothing back. */}
        <Button
          size="small"
          variant={applied ? 'text' : 'contained'}
          onClick={({ detail }) => detail < 2 && (applied ? actions.onRevert : actions.onApply)()}
        >
          {t(applied ? 'aiChat.revert' : 'aiChat.apply')}
        </Button>
        {!applied && (
          <Button size="small" onClick={actions.onShowDiff}>
            {t('aiChat.showDifference')}
          </Button>
        )}
        <Button size="small" onClick={actions.onCopy}>
          {t('aiChat.copy')}
        </Button>
        <Credits {...answer} />
      </Box>
    </>
  );
};
