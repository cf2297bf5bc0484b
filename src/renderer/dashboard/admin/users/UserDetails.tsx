import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import { adminDeleteUserAccessToken, adminUpdateUser } from '#renderer/dashboard/data/adminActions.ts';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { SwitchRow } from '#renderer/ui/form/SettingsRow.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { AssignCompanyPanel } from './AssignCompanyPanel.tsx';
import { type AccountForm, accountForm, accountFormOf, changesOf } from './accountForm.ts';

type Switch = {
  [Name in keyof AccountForm]: AccountForm[Name] extends boolean ? Name : never;
}[keyof AccountForm];

/** Some of the texts are also used before a value. */
const withoutColon = (label: string) => label.replace(/\s*[:：]$/, '');

/** The limit keeps years to four digits. */
const day = { type: 'date', slotProps: { htmlInput: { max: '9999-12-31' } } } as const;

interface Props {
  user: AdminAccount;
  /** The record is out of date. */
  onChanged(): unknown;
}

/** One account as administrators may change it. */
export const UserDetails = ({ user, onChanged }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [ask, dialog] = useConfirm();
  const { field, values, change, submit, busy, isDirty } = useFields(accountForm, accountFormOf(user));
  const guard = useLeaveGuard(isDirty);

  const save = async (_: AccountForm, changes: Partial<AccountForm>) => {
    const reply = await dispatch(adminUpdateUser(user.id, changesOf(user, changes)));
    if (!reply) return undefined;
    dispatch(setSnackbarMessage(t('adminDashboard.users.userEditedSuccess'), 'success'));
    await onChanged();
    return reply;
  };
  const endSessions = () =>
    ask({
      title: t('adminDashboard.users.deleteTokenConfirm'),
      run: () => dispatch(adminDeleteUserAccessToken(user.id)),
      after: () => dispatch(setSnackbarMessage(t('adminDashboard.users.tokenDeletedSuccess'), 'success')),
    });
  const row = (name: Switch, label: string) => (
    <SwitchRow label={withoutColon(label)} checked={values[name]} onChange={(on) => change({ [name]: on })} />
  );
  const fields = { display: 'grid', gap: 2, py: 1.5 };

  return (
    <form noValidate {...guard.form(submit(save))}>
      <Box
        sx={{
          display: 'grid',
          gridTemplateColumns: 'repeat(auto-fit, minmax(min(300px, 100%), 1fr))',
          alignItems: 'start',
          gap: 2,
          // The button below lies over the end of the page: whatever gets the keyboard stays above it.
          '& :is(input, [role=combobox], button)': { scrollMarginBottom: 96 },
        }}
      >
        <SettingsSection title={t('adminDashboard.users.userDetailsTab')}>
          <Box sx={fields}>
            <FormField {...field('fullName')} label={t('adminDashboard.users.fullName')} />
            <FormField
              name="email"
              label={t('adminDashboard.users.email')}
              value={user.email ?? ''}
              slotProps={{ input: { readOnly: true } }}
            />
            <FormField {...field('role')} select label={t('adminDashboard.users.roles')}>
              <MenuItem value="ROLE_USER">{t('adminDashboard.users.roleUser')}</MenuItem>
              <MenuItem value="ROLE_ADMIN">{t('adminDashboard.users.roleAdmin')}</MenuItem>
            </FormField>
          </Box>
          {row('isSupport', t('adminDashboard.users.roleSupport'))}
          {row('isActive', t('adminDashboard.users.isActive'))}
          {row('emailSubscribe', t('adminDashboard.users.emailSubscribe'))}
          {row('telemetryGranted', t('adminDashboard.users.analytics'))}
        </SettingsSection>
        <SettingsSection title={t('nav.triggers')}>
          <Box sx={fields}>
            <FormField {...field('activationMode')} select label={t('adminDashboard.users.activationMode')}>
              <MenuItem value="inline">{t('triggers.activationMode.inline.label')}</MenuItem>
              <MenuItem value="hotkey">{t('triggers.activationMode.hotkey.label')}</MenuItem>
              {values.activationMode === 'both' && (
                <MenuItem value="both">{t('triggers.activationMode.both.label')}</MenuItem>
              )}
            </FormField>
            <FormField
              {...field('inlineExpansionStyle')}
              select
              label={t('triggers.activationMode.styleLabel')}
            >
              <MenuItem value="instant">{t('triggers.activationMode.styleInstant')}</MenuItem>
              <MenuItem value="delimiter">{t('triggers.activationMode.styleDelimiter')}</MenuItem>
            </FormField>
          </Box>
          {row('resourceTrigger', t('triggers.executeResource'))}
          {row('previewResourceTrigger', t('triggers.previewResource'))}
          {row('aiEnhanceTrigger', t('triggers.aiEnhance'))}
          {row('aiSpeechTrigger', t('triggers.aiSpeech'))}
          {row('suggestionsFlag', t('adminDashboard.users.suggestionsFlag'))}
          {row('recallFlag', t('adminDashboard.users.recallFlag'))}
        </SettingsSection>
        <Box sx={{ display: 'grid', gap: 2 }}>
          <AssignCompanyPanel user={user} onAssigned={onChanged} />
          <SettingsSection dangerous title={t('profile.tabs.account')}>
            <Box sx={{ ...fields, justifyItems: 'start' }}>
              <FormField
                {...field('bannedDate')}
                {...day}
                label={withoutColon(t('adminDashboard.users.bannedDate'))}
              />
              <FormField
                {...field('openaiBanUntil')}
                {...day}
                label={withoutColon(t('adminDashboard.users.aiBanUntil'))}
              />
              <AppButton className="main-btn-error" onClick={endSessions}>
                {t('adminDashboard.users.deleteTokenButton')}
              </AppButton>
            </Box>
          </SettingsSection>
        </Box>
      </Box>
      <Box
        sx={{
          // Before anything is typed it would only cover the fields.
          position: isDirty ? 'sticky' : 'static',
          bottom: -32,
          zIndex: 3,
          display: 'flex',
          justifyContent: 'end',
          py: 2,
          mt: 1,
          bgcolor: 'background.default',
          borderTop: 1,
          borderColor: 'divider',
        }}
      >
        <AppButton type="submit" className="main-btn-primary" busy={busy} disabled={!isDirty}>
          {t('common.save')}
        </AppButton>
      </Box>
      {dialog}
    </form>
  );
};
