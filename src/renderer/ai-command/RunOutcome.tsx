import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import Typography from '@mui/material/Typography';
import { useLocale, useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import LineClampText from '#renderer/ui/LineClampText.tsx';
import type { Balances } from './balances.ts';
import type { CommandWindowState } from './commandWindowState.ts';

/** How the last run ended, or why none can begin. */
export const RunOutcome = ({ state, balances }: { state: CommandWindowState; balances: Balances }) => {
  const { t, sentenceEnd } = useLocale();
  const { phase, cost, isPartial, error } = state;
  if (phase === 'failed') return <Alert severity="error">{error || t('aiChat.errorMessage')}</Alert>;
  if (phase === 'answered' && isPartial)
    return <Alert severity="warning">{t('aiCommand.partialAnswer')}</Alert>;
  // A server that charges nothing need not say so each time.
  if (phase === 'answered')
    return cost?.used ? (
      <Typography role="status" color="textSecondary">
        {cost.noChanges
          ? t('aiCommand.noChangesNeeded')
          : t('aiCommand.usedCredits', { count: Math.round(cost.used * 100) / 100 })}
      </Typography>
    ) : null;
  if (balances.hasCredits) return null;
  return (
    <Alert severity="warning" icon={false}>
      <AlertTitle>{t('aiCommandWindow.noCreditsTitle')}</AlertTitle>
      {balances.hasCompany ? t('aiCommand.noCreditsEither') : t('aiCommand.noUserCreditsAvailable')}
      {sentenceEnd}
      {t('aiCommandWindow.noCreditsAction')}
    </Alert>
  );
};

/** The command before has brought something that nobody has used: it goes with the window. */
export const LeftOver = ({ text, onCopy }: { text: string; onCopy(): void }) => {
  const t = useTranslate();
  return (
    <Alert
      severity="info"
      action={
        <AppButton className="main-btn-secondary" onClick={onCopy}>
          {t('aiChat.copy')}
        </AppButton>
      }
    >
      {t('aiCommand.leftOver')}
      <LineClampText lines={2} text={text} />
    </Alert>
  );
};
