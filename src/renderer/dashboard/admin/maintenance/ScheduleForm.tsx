import Box from '@mui/material/Box';
import { type FormEvent, type KeyboardEvent, useState } from 'react';
import type { Recipients } from '#renderer/dashboard/data/emailActions.ts';
import { apiClient } from '#renderer/foundation/apiClient.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { EmailUsersSelectorWrapper } from '../emails/EmailUsersSelectorWrapper.tsx';
import { useLeftOut } from '../emails/useLeftOut.ts';
import { minutesIn, newMaintenance, scheduleOf } from './maintenanceForm.ts';
import { reasonOf, type useAlerts } from './useAlerts.tsx';

/** Time to read them. */
const COUNTS_SHOWN_MS = 15_000;
const PATH = '/secured/admin/maintenance-windows';

interface Props {
  average: number;
  alerts: Pick<ReturnType<typeof useAlerts>, 'clear' | 'fail' | 'succeed'>;
  onScheduled(): unknown;
}

/** Enter in a field must not send mails to everybody. */
const keepEnter = (event: KeyboardEvent) => {
  if (event.key === 'Enter' && event.target instanceof HTMLInputElement) event.preventDefault();
};
const keepToItself = {
  onKeyDown: (event: KeyboardEvent) => {
    keepEnter(event);
    event.stopPropagation();
  },
};
const NO_PASSWORDS = { 'data-1p-ignore': true, 'data-lpignore': 'true', autoComplete: 'off' };

export const ScheduleForm = ({ average, alerts, onScheduled }: Props) => {
  const t = useTranslate();
  const [form, setForm] = useState(newMaintenance);
  const [toAll, setToAll] = useState(true);
  const [chosen, setChosen] = useState<string[]>([]);
  const [busy, setBusy] = useState(false);
  // What it sends goes to everybody: nobody does that on the way out.
  useLeaveGuard(form.message !== '', { save: undefined });
  const leftOut = useLeftOut();
  const change = (changes: Partial<typeof form>) => setForm((now) => ({ ...now, ...changes }));

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (busy) return;
    alerts.clear();
    if (!toAll && chosen.length === 0) {
      return alerts.fail(t('adminDashboard.maintenanceWindows.noUsersSelected'));
    }
    setBusy(true);
    try {
      const { data } = await apiClient.post<{ mails?: Recipients | null }>(PATH, {
        ...scheduleOf(form),
        sendToAllUsers: toAll,
        selectedUsersEmails: toAll ? [] : chosen,
      });
      change({ message: '' });
      const others = data.mails ? leftOut(data.mails) : '';
      const done = t('adminDashboard.maintenanceWindows.createSuccess');
      alerts.succeed(`${done} ${others}`.trim(), others ? COUNTS_SHOWN_MS : undefined);
      onScheduled();
    } catch (error) {
      alerts.fail(reasonOf(error, t('adminDashboard.maintenanceWindows.createError')));
    }
    setBusy(false);
  };

  return (
    <SettingsSection title={t('adminDashboard.maintenanceWindows.newWindow')}>
      <Box
        component="form"
        noValidate
        onSubmit={(event: FormEvent) => void submit(event)}
        onKeyDown={keepEnter}
        sx={{ display: 'grid', gap: 2, py: 1.5, justifyItems: 'start', '& > :not(button)': { width: 1 } }}
      >
        <FormField
          name="start"
          type="datetime-local"
          required
          label={t('adminDashboard.maintenanceWindows.startTimeLabel')}
          value={form.start}
          onChange={({ target }) => change({ start: target.value })}
        />
        <FormField
          name="eta"
          required
          label={t('adminDashboard.maintenanceWindows.etaLabel')}
          helperText={t('adminDashboard.maintenanceWindows.etaHint', { average })}
          value={form.eta}
          onChange={({ target }) => change({ eta: minutesIn(target.value) })}
          slotProps={{ htmlInput: { inputMode: 'numeric', ...NO_PASSWORDS } }}
          {...keepToItself}
        />
        <FormField
          name="message"
          multiline
          minRows={2}
          label={t('adminDashboard.maintenanceWindows.messageLabel')}
          placeholder={t('adminDashboard.maintenanceWindows.messagePlaceholder')}
          value={form.message}
          onChange={({ target }) => change({ message: target.value })}
          slotProps={{ htmlInput: { spellCheck: true, ...NO_PASSWORDS } }}
          {...keepToItself}
        />
        <EmailUsersSelectorWrapper
          sendToAllUsers={toAll}
          setSendToAllUsers={(all) => {
            setToAll(all);
            if (all) setChosen([]);
          }}
          setSelectedUsersEmails={setChosen}
          sendToAllUsersLabel={t('adminDashboard.maintenanceWindows.sendToAllUsers')}
        />
        <AppButton type="submit" className="main-btn-primary" busy={busy}>
          {t(`adminDashboard.maintenanceWindows.${busy ? 'creatingButton' : 'createButton'}`)}
        </AppButton>
      </Box>
    </SettingsSection>
  );
};
