import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { textOr, useLocale } from '#renderer/foundation/translation.tsx';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import Loader from '#renderer/ui/Loader.tsx';
import type { Id } from '#shared/records.ts';
import { FigureCard } from '../figures/FigureCard.tsx';
import { Figures } from '../figures/Figures.tsx';
import { percentText } from '../figures/percentText.ts';
import { useReport } from '../figures/useReport.ts';

interface Statistics {
  id?: Id;
  user_id?: Id;
  resources_count?: number | string;
  resources_success?: number | string;
  resources_error?: number | string;
  createdAt?: string;
  updatedAt?: string;
}

/** How far a user got, and how often their snippets expanded. */
export const UserStatisticsPanel = ({ userId, user }: { userId: Id; user?: AdminAccount }) => {
  const { t, colon } = useLocale();
  const { body, loading, error } = useReport<{ data?: Statistics | null }>(
    `/secured/statistics/${userId}`,
    {},
    { failed: t('adminDashboard.users.statisticsLoadError') },
  );
  if (loading) return <Loader />;
  if (error) return <Alert severity="error">{error}</Alert>;
  const record = body?.data;
  if (!record) return <p>{t('adminDashboard.users.statisticsNoData')}</p>;

  const count = (value: unknown) => Number(value) || 0;
  const success = count(record.resources_success);
  const errors = count(record.resources_error);
  const total = success + errors;
  const mode = user?.triggersState?.activationMode || 'inline';
  const done = Boolean(user?.resourcesTutorial);
  const facts = [
    [t('adminDashboard.users.statisticsCreatedAt'), formatDateTime(record.createdAt)],
    [t('adminDashboard.users.statisticsUpdatedAt'), formatDateTime(record.updatedAt)],
    [t('adminDashboard.users.statisticsRowId'), record.id ?? '-'],
    [t('adminDashboard.users.statisticsUserId'), record.user_id ?? userId],
  ];
  return (
    <Box sx={{ display: 'grid', gap: 2 }}>
      {user && (
        <FigureCard title={t('adminDashboard.users.activationSectionTitle')}>
          <Box sx={{ color: 'text.secondary', mb: 1.5 }}>
            {t('adminDashboard.users.activationSectionSubtitle')}
          </Box>
          <Figures
            minWidth={180}
            figures={[
              {
                name: t('adminDashboard.users.activationTutorialLabel'),
                value: t(`adminDashboard.users.${done ? 'activationCompleted' : 'activationNotCompleted'}`),
                tone: done ? 'success' : 'warning',
              },
              {
                name: t('adminDashboard.users.activationExpandedLabel'),
                value: success
                  ? t('adminDashboard.users.activationExpandedYes', { count: success })
                  : t('adminDashboard.users.activationNeverExpanded'),
                tone: success ? 'success' : 'error',
              },
              {
                name: t('adminDashboard.users.activationMode'),
                value: textOr(`triggers.activationMode.${mode}.label`, mode),
                highlighted: true,
              },
              {
                name: t('adminDashboard.users.lastLogin'),
                value: user.lastLogin ? formatDateTime(user.lastLogin) : '—',
              },
            ]}
          />
        </FigureCard>
      )}
      <FigureCard title={t('adminDashboard.users.statisticsTitle')}>
        <Box sx={{ color: 'text.secondary', mb: 1.5 }}>{t('adminDashboard.users.statisticsSubtitle')}</Box>
        <Figures
          figures={[
            { name: t('adminDashboard.users.statResourcesCount'), value: count(record.resources_count) },
            { name: t('adminDashboard.users.statTotalExecutions'), value: total, highlighted: true },
            {
              name: t('adminDashboard.users.statSuccessRate'),
              value: percentText(success, success + errors),
              highlighted: true,
            },
            { name: t('adminDashboard.users.statTotalSuccess'), value: success },
            { name: t('adminDashboard.users.statTotalErrors'), value: errors },
          ]}
        />
      </FigureCard>
      <FigureCard title={t('adminDashboard.users.statisticsBreakdownTitle')}>
        <Figures
          figures={[
            { name: t('adminDashboard.users.statSnippetExecutions'), value: total },
            { name: t('adminDashboard.users.statResourcesSuccess'), value: success },
            { name: t('adminDashboard.users.statResourcesError'), value: errors },
          ]}
        />
        <Box sx={{ display: 'flex', flexWrap: 'wrap', columnGap: 4, rowGap: 0.5, mt: 2 }}>
          {facts.map(([name, value]) => (
            <span key={name}>
              <b>{name + colon}</b>
              {value}
            </span>
          ))}
        </Box>
      </FigureCard>
    </Box>
  );
};
