import Box from '@mui/material/Box';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useDeferredValue } from 'react';
import { z } from 'zod';
import { adminAddChangelog, adminEditChangelog } from '#renderer/dashboard/data/adminActions.ts';
import type { Changelog } from '#renderer/dashboard/data/adminRecords.ts';
import { ReleaseNoteText } from '#renderer/dashboard/help/whats-new/ReleaseNoteText.tsx';
import { dateOfDay, dayOfRelease } from '#renderer/dashboard/help/whats-new/releaseDay.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { NewerFields } from '#renderer/ui/form/NewerNotice.tsx';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { useVersion } from '#renderer/ui/form/useVersion.ts';
import { useCloseDialog, useLeaveDialog } from '#renderer/ui/useCloseDialog.ts';

const TAGS = [
  ['added', 'tagAdded'],
  ['fixed', 'tagFixed'],
  ['improved', 'tagImproved'],
  ['deprecated', 'tagDeprecated'],
  ['removed', 'tagRemoved'],
  ['other', 'tagOther'],
] as const;

const schema = z.object({
  title: z.string().trim().min(1, says('adminDashboard.changelogs.titleRequired')),
  version: z.string().trim().min(1, says('adminDashboard.changelogs.versionRequired')),
  day: z.string(),
  description: z.string(),
});

export interface ChangelogDialogData {
  /** The note that is changed; left out, a new one is written. */
  changelog?: Changelog;
  getChangelogs(): unknown;
}

export const ChangelogDialog = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const close = useCloseDialog();
  const leave = useLeaveDialog();
  const { changelog, getChangelogs } = useShared(
    (state) => state.modalReducer.data as unknown as ChangelogDialogData,
  );
  const { values, field, submit, busy, isDirty } = useFields(
    schema,
    {
      title: changelog?.title ?? '',
      version: changelog?.version ?? '',
      day: dayOfRelease(changelog?.date),
      description: changelog?.description ?? '',
    },
    'left',
  );
  // A long note must not hold up the typing.
  const preview = useDeferredValue(values.description);

  const version = useVersion(changelog);
  const guard = useLeaveGuard(isDirty);
  const bodyOf = <Note extends object>({ day, ...note }: Note & { day?: string }) => ({
    ...note,
    ...(day !== undefined && { date: dateOfDay(day) }),
  });
  const save = submit(async ({ day, ...note }, changes) => {
    const reply = await (changelog
      ? version.save((seen) => dispatch(adminEditChangelog(changelog.id, { ...bodyOf(changes), ...seen })))
      : dispatch(adminAddChangelog({ ...note, date: dateOfDay(day) })));
    if (!reply) return undefined;
    dispatch(setSnackbarMessage(t('adminDashboard.changelogs.changelogAdded'), 'success'));
    void getChangelogs();
    close();
    return reply;
  });

  const texts = 'adminDashboard.changelogs';
  return (
    <form noValidate {...guard.form(save)}>
      <DialogFrame
        title={t(`${texts}.${changelog ? 'editChangelogTitle' : 'addChangelogTitle'}`)}
        closeLabel={t(`${texts}.${changelog ? 'closeEditChangelogAria' : 'closeAddChangelogAria'}`)}
        width={760}
        actions={
          <>
            <AppButton className="main-btn-secondary" onClick={leave}>
              {t('common.close')}
            </AppButton>
            <AppButton type="submit" className="main-btn-primary" busy={busy}>
              {t(`${texts}.${changelog ? 'editChangelogButton' : 'createChangelog'}`)}
            </AppButton>
          </>
        }
      >
        {version.newer && <NewerFields newer={version.newer} values={values} />}
        <FormField {...field('title')} label={t(`${texts}.title`)} required autoFocus />
        <Box sx={{ display: 'flex', gap: 2 }}>
          <FormField {...field('version')} label={t(`${texts}.version`)} required />
          <FormField {...field('day')} label="Date" type="date" />
        </Box>
        <Typography variant="h6" component="h3">
          {t(`${texts}.examplesForTags`)}
        </Typography>
        <Box component="pre" sx={{ mt: 0.5, mb: 2, color: 'text.secondary', whiteSpace: 'pre-wrap' }}>
          {TAGS.map(
            ([name, label]) => `<p><span class='${name}'>${t(`${texts}.${label}`)}</span> text</p>\n`,
          ).join('')}
        </Box>
        <TextField
          {...field('description')}
          error={false}
          multiline
          fullWidth
          slotProps={{
            htmlInput: {
              'aria-label': t(`${texts}.examplesForTags`),
              spellCheck: false,
              style: { height: 300, overflow: 'auto', fontFamily: 'monospace' },
            },
          }}
        />
        <Typography variant="h6" component="h3" sx={{ mt: 2, mb: 1 }}>
          {t('common.result')}
        </Typography>
        <ReleaseNoteText html={preview} />
      </DialogFrame>
    </form>
  );
};
