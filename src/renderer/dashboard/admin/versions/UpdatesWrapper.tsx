import Box from '@mui/material/Box';
import TextField from '@mui/material/TextField';
import { useEffect, useState } from 'react';
import { getAppVersions, updateAppVersions } from '#renderer/dashboard/data/adminActions.ts';
import type { AppVersionEntry } from '#renderer/dashboard/data/adminRecords.ts';
import { useAdmin } from '#renderer/dashboard/data/adminStore.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { isSame } from '#shared/changesBetween.ts';

/** Which version counts as the newest, for each environment. */
const UpdatesWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const stored = useAdmin((state) => state.appVersions);
  const isLoading = useAdmin((state) => state.appVersionsLoader);
  const [entries, setEntries] = useState(stored);
  const [saving, setSaving] = useState(false);

  useEffect(() => void dispatch(getAppVersions()), [dispatch]);
  useEffect(() => {
    if (Array.isArray(stored)) setEntries(stored);
  }, [stored]);

  const change = (index: number, next: AppVersionEntry) =>
    setEntries((now) => now.map((entry, at) => (at === index ? { ...entry, ...next } : entry)));
  const save = async () => {
    setSaving(true);
    const changed = entries.flatMap((entry, index) =>
      !isSame(entry, stored[index]) ? [[stored[index]?.env ?? '', entry] as const] : [],
    );
    const reply = await dispatch(updateAppVersions(Object.fromEntries(changed)));
    setSaving(false);
    if (!reply) return;
    dispatch(setSnackbarMessage(t('adminDashboard.updates.appVersionUpdated'), 'success'));
    void dispatch(getAppVersions());
  };

  return (
    <>
      <PageHeader
        title={t('adminDashboard.updates.title')}
        actions={
          // Saving an empty list would take the service's own away.
          <AppButton className="main-btn-primary" busy={saving} disabled={!entries.length} onClick={save}>
            {t('adminDashboard.updates.updateApps')}
          </AppButton>
        }
      />
      {isLoading ? (
        <Loader />
      ) : (
        <Box
          sx={{
            display: 'grid',
            gap: 2,
            gridTemplateColumns: 'repeat(auto-fill, minmax(min(320px, 100%), 1fr))',
          }}
        >
          {entries.map((entry, index) => (
            <Box
              // biome-ignore lint/suspicious/noArrayIndexKey: both texts change while they are typed
              key={index}
              sx={{ display: 'grid', gap: 2, border: 1, borderColor: 'divider', borderRadius: '16px', p: 2 }}
            >
              <TextField
                fullWidth
                id={`app-env-${index}`}
                label={t('adminDashboard.updates.appEnvLabel', { env: entry.env ?? '' })}
                value={entry.env ?? ''}
                onChange={({ target }) => change(index, { env: target.value })}
              />
              <TextField
                fullWidth
                id={`app-version-${index}`}
                label={t('adminDashboard.updates.appVersionLabel', { version: entry.version ?? '' })}
                value={entry.version ?? ''}
                onChange={({ target }) => change(index, { version: target.value })}
              />
            </Box>
          ))}
        </Box>
      )}
    </>
  );
};

export default UpdatesWrapper;
