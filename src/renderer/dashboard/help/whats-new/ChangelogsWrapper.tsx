import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { adminGetChangelogs } from '#renderer/dashboard/data/adminActions.ts';
import { rowsOfPage, useAdmin } from '#renderer/dashboard/data/adminStore.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useTypeableHintPrefix } from '#renderer/dashboard/library/snippet-form/useTypeableHintPrefix.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { escapeHtml } from '#shared/text.ts';
import { applyTeachPrefix } from './applyTeachPrefix.ts';
import { ReleaseNoteText } from './ReleaseNoteText.tsx';
import { shownDay } from './releaseDay.ts';

/** What's new: the notes on each release, the newest first. */
const ChangelogsWrapper = () => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const notes = useAdmin((state) => rowsOfPage(state.changelogs));
  const mode = useDashboard((state) => state.usersReducer.user?.triggersState?.activationMode);
  const prefix = useTypeableHintPrefix((mode ?? 'inline') === 'inline');
  const [loading, setLoading] = useState(true);
  useEffect(() => {
    void dispatch(adminGetChangelogs({ orderDirection: 'desc', orderBy: 'created_at' })).then(() =>
      setLoading(false),
    );
  }, [dispatch]);

  const list = notes.map(({ id, version, date, description }) => (
    <Box
      component="article"
      key={id}
      sx={{ p: 2.5, border: 1, borderColor: 'divider', borderRadius: '16px' }}
    >
      <Box sx={{ display: 'flex', alignItems: 'baseline', gap: 1.5, mb: 1 }}>
        <Typography variant="h6" component="h2">
          {version}
        </Typography>
        <Typography color="textSecondary">{shownDay(date, locale)}</Typography>
      </Box>
      <ReleaseNoteText html={applyTeachPrefix(description, prefix && escapeHtml(prefix))} />
    </Box>
  ));
  return (
    <Box sx={{ maxWidth: 760 }}>
      <PageHeader title={t('changelogs.title')} />
      {loading ? (
        <Loader />
      ) : list.length ? (
        <Box sx={{ display: 'grid', gap: 2 }}>{list}</Box>
      ) : (
        <EmptyState title={t('changelogs.noChangelogs')} />
      )}
    </Box>
  );
};

export default ChangelogsWrapper;
