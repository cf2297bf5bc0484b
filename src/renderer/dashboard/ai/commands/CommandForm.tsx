import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { type ModelTier, ModelTierSelect } from '#renderer/ai/ModelTierSelect.tsx';
import { BillingChoice } from '#renderer/credits/BillingChoice.tsx';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { getCompanyCredits, getUserCredits } from '#renderer/foundation/actions/creditActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { asFailure } from '#renderer/foundation/requestPolicy.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormDialog } from '#renderer/ui/form/FormDialog.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import type { AICommand } from '#shared/records.ts';
import type { TextKey } from '#shared/translationTable.ts';
import type { CommandBody } from './aiCommandActions.ts';
import { freeKeys, keybindOf, keyOf } from './commandKeys.ts';
import { KeyChoice } from './KeyChoice.tsx';

interface Props {
  title: string;
  submitLabel: string;
  /** Shown when a failure brings no words of its own. */
  failedKey: TextKey;
  /** What is changed; a new command has none. */
  command?: AICommand;
  save(body: CommandBody): Promise<unknown>;
  onDone?: (() => void) | undefined;
}

const wordsOf = (error: unknown): string | undefined => {
  const { response, message } = asFailure(error);
  const data = response?.data as { error?: { message?: string }; message?: string } | undefined;
  return data?.error?.message || data?.message || message;
};

/** The balances between which a command that runs by itself chooses. */
const usePools = () => {
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const { credits, companyCredits } = useDashboard((state) => state.creditsReducer);
  const userId = user?.id ?? authService.getLocalStorageItem('id');
  const companyId =
    authService.getLocalStorageItem('company_id') || authService.getLocalStorageItem('companyId');
  useEffect(() => {
    if (userId) void dispatch(getUserCredits(userId));
    if (companyId) void dispatch(getCompanyCredits(companyId));
  }, [dispatch, userId, companyId]);
  return {
    hasCompany: Boolean(companyId),
    userCredits: credits.aiCredits ?? user?.credits?.aiCredits ?? 0,
    companyCredits: companyCredits?.aiCredits || user?.companyCredits?.aiCredits || 0,
  };
};

export const CommandForm = ({ title, submitLabel, failedKey, command, save, onDone }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const commands = useDashboard((state) => state.aiCommandsReducer.list);
  const pools = usePools();
  const ownKey = keyOf(command?.keybinds[0]);
  const [name, setName] = useState(command?.name ?? '');
  const [prompt, setPrompt] = useState(command?.command ?? '');
  const [key, setKey] = useState(ownKey);
  const [isImmediate, setImmediate] = useState(Boolean(command?.invokingImediately));
  const [pool, setPool] = useState(command?.billingType ?? 'user');
  const [tier, setTier] = useState<ModelTier>(command?.modelTier === 'balanced' ? 'balanced' : 'rapid');

  const submit = async () => {
    try {
      await save({
        name,
        command: prompt,
        invokingImediately: isImmediate,
        billingType: pool,
        modelTier: tier,
        keybind: key && keybindOf(key),
      });
    } catch (error) {
      dispatch(setSnackbarMessage(wordsOf(error) || t(failedKey), 'error'));
      return false;
    }
    // The opener goes on once the dialog has closed.
    setTimeout(() => onDone?.());
    return true;
  };

  return (
    <FormDialog
      title={title}
      submitLabel={submitLabel}
      firstField="name"
      width={640}
      disabled={!name || !prompt}
      onSubmit={submit}
    >
      <div style={{ display: 'flex', flexDirection: 'column', gap: '2rem' }}>
        <FormField
          name="name"
          label={t('aiCommandsScreen.columnName')}
          required
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <FormField
          name="command"
          label={t('aiCommandsScreen.commandPromptLabel')}
          required
          multiline
          minRows={4}
          maxRows={10}
          value={prompt}
          onChange={({ target }) => setPrompt(target.value)}
        />
        <KeyChoice value={key} onChange={setKey} offered={freeKeys(commands, ownKey)} />
        <ModelTierSelect tier={tier} onChange={setTier} />
        <FormControlLabel
          control={<Checkbox checked={isImmediate} onChange={(_event, checked) => setImmediate(checked)} />}
          label={t('aiCommandsScreen.invokeImmediatelyLabel')}
        />
        {isImmediate && pools.hasCompany && (
          <div>
            <Typography variant="caption" color="textSecondary">
              {t('aiCommandsScreen.chargesDeductedHint')}
            </Typography>
            <BillingChoice {...pools} pool={pool} onChange={setPool} />
          </div>
        )}
      </div>
    </FormDialog>
  );
};
