import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import { z } from 'zod';
import { ModelTierSelect } from '#renderer/ai/ModelTierSelect.tsx';
import { BillingChoice } from '#renderer/credits/BillingChoice.tsx';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { getCompanyCredits, getUserCredits } from '#renderer/foundation/actions/creditActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import type { Changes } from '#renderer/foundation/apiClient.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { asFailure } from '#renderer/foundation/requestPolicy.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormDialog } from '#renderer/ui/form/FormDialog.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { NewerFields } from '#renderer/ui/form/NewerNotice.tsx';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useVersion } from '#renderer/ui/form/useVersion.ts';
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
  save(body: CommandBody, changes: Changes<CommandBody>): Promise<unknown>;
  onDone?: (() => void) | undefined;
}

const schema = z.object({
  name: z.string(),
  command: z.string(),
  keybind: z.string().nullable(),
  invokingImediately: z.boolean(),
  billingType: z.enum(['user', 'company']),
  modelTier: z.enum(['rapid', 'balanced']),
});

/** The service's own words; those of the error itself are English. */
const wordsOf = (error: unknown): string | undefined => {
  const { response } = asFailure(error);
  const data = response?.data as { error?: { message?: string }; message?: string } | undefined;
  return data?.error?.message || data?.message;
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
  const fields = useFields(schema, {
    name: command?.name ?? '',
    command: command?.command ?? '',
    keybind: command?.keybinds[0] ?? null,
    invokingImediately: Boolean(command?.invokingImediately),
    billingType: command?.billingType ?? 'user',
    modelTier: command?.modelTier === 'balanced' ? 'balanced' : 'rapid',
  });
  const { field, values, change } = fields;
  const version = useVersion(command, fields.isDirty);

  const submit = fields.submit(async (body, changes) => {
    try {
      const reply = await version.save((seen) => save(body, { ...changes, ...seen }));
      if (!reply) return false;
    } catch (error) {
      dispatch(setSnackbarMessage(wordsOf(error) || t(failedKey), 'error'));
      return false;
    }
    // The opener goes on once the dialog has closed.
    setTimeout(() => onDone?.());
    return true;
  });

  return (
    <FormDialog
      title={title}
      submitLabel={submitLabel}
      firstField="name"
      width={640}
      isDirty={fields.isDirty}
      disabled={!values.name || !values.command}
      onSubmit={submit}
    >
      {version.newer && <NewerFields newer={version.newer} values={values} />}
      <div style={{ display: 'flex', flexDirection: 'column', gap: '2rem' }}>
        <FormField {...field('name')} label={t('aiCommandsScreen.columnName')} required />
        <FormField
          {...field('command')}
          label={t('aiCommandsScreen.commandPromptLabel')}
          required
          multiline
          minRows={4}
          maxRows={10}
        />
        <KeyChoice
          value={keyOf(values.keybind)}
          onChange={(key) => change({ keybind: key && keybindOf(key) })}
          offered={freeKeys(commands, ownKey)}
        />
        <ModelTierSelect tier={values.modelTier} onChange={(modelTier) => change({ modelTier })} />
        <FormControlLabel
          control={
            <Checkbox
              checked={values.invokingImediately}
              onChange={(_event, invokingImediately) => change({ invokingImediately })}
            />
          }
          label={t('aiCommandsScreen.invokeImmediatelyLabel')}
        />
        {values.invokingImediately && pools.hasCompany && (
          <div>
            <Typography variant="caption" color="textSecondary" component="div" sx={{ mb: 0.75 }}>
              {t('aiCommandsScreen.chargesDeductedHint')}
            </Typography>
            <BillingChoice
              {...pools}
              pool={values.billingType}
              onChange={(billingType) => change({ billingType })}
            />
          </div>
        )}
      </div>
    </FormDialog>
  );
};
