import Box from '@mui/material/Box';
import { ModelTierSelect } from '#renderer/ai/ModelTierSelect.tsx';
import { BillingChoice } from '#renderer/credits/BillingChoice.tsx';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import type { Balances } from './balances.ts';
import type { CommandController } from './commandController.ts';
import type { CommandWindowState } from './commandWindowState.ts';

interface Props {
  state: CommandWindowState;
  balances: Balances;
  controller: CommandController;
}

export const CommandFooter = ({ state, balances, controller }: Props) => {
  const t = useTranslate();
  const { phase, pool, tier, hasRun } = state;
  const isRunning = phase === 'running';
  const locked = isRunning
    ? t('aiCommand.selectionLockedWhileExecuting')
    : hasRun && phase === 'answered'
      ? t('aiCommand.selectionLockedAfterExecution')
      : undefined;
  const canRun = balances.hasCredits && phase !== 'noSelection' && phase !== 'empty';

  return (
    <Box component="footer" sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'flex-end', gap: 2 }}>
      <BillingChoice
        pool={pool}
        onChange={controller.setPool}
        userCredits={balances.user}
        companyCredits={balances.company}
        hasCompany={balances.hasCompany}
        locked={locked}
      />
      <ModelTierSelect tier={tier} onChange={controller.setTier} disabled={isRunning} />
      <Box sx={{ display: 'flex', justifyContent: 'flex-end', gap: 1.5, flex: 1 }}>
        {phase === 'answered' ? (
          <>
            <AppButton className="main-btn-secondary" onClick={() => void controller.copyAndClose()}>
              {t('aiCommand.copyAndClose')}
            </AppButton>
            <AppButton className="main-btn-primary" onClick={controller.submit}>
              {t('aiCommand.submit')}
            </AppButton>
          </>
        ) : (
          <>
            <AppButton className="main-btn-secondary" onClick={() => void controller.close()}>
              {t('aiCommandWindow.close')}
            </AppButton>
            <AppButton
              className="main-btn-primary"
              busy={isRunning}
              disabled={!canRun}
              onClick={() => void controller.run()}
            >
              {t(phase === 'failed' ? 'aiCommand.retry' : 'aiCommand.executeAiCommand')}
            </AppButton>
          </>
        )}
      </Box>
    </Box>
  );
};
