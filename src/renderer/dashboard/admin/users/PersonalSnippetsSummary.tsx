import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import type { ReactNode } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import Loader from '#renderer/ui/Loader.tsx';
import type { Id } from '#shared/records.ts';
import { useReport } from '../figures/useReport.ts';
import { type MetaPayload, mostFirst, summaryFromPayload } from './snippetsSummary.ts';

/** Parts of a line with dots between them. */
const Line = ({ lead, parts }: { lead?: string; parts: readonly ReactNode[] }) => (
  <Box sx={{ display: 'flex', flexWrap: 'wrap', columnGap: 0.75 }}>
    {lead}
    {parts.filter(Boolean).map((part, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they never change their places
      <span key={index}>
        {index > 0 && '· '}
        {part}
      </span>
    ))}
  </Box>
);

/** How many snippets of which kind a user has, and whether they ever worked. */
export const PersonalSnippetsSummary = ({ userId }: { userId: Id }) => {
  const t = useTranslate();
  const { body, loading, error } = useReport<{ data?: MetaPayload }>(
    `/secured/users/${userId}/resources-meta`,
    {},
    { failed: 'Failed to load' },
  );
  if (loading) return <Loader />;
  if (error) return <Alert severity="error">{error}</Alert>;

  const meta = body?.data ?? {};
  const { count, byType, byPrefix, lastCreatedAt, lastUpdatedAt } = summaryFromPayload(meta);
  const { successCount = 0, errorCount = 0, demoCount = 0, firstRealExpansionAt, starterPack } = meta;
  const unrecorded = successCount - demoCount > 0 ? 'firstRealUnknown' : 'neverExpanded';
  const prefixes = {
    none: t('adminDashboard.users.snippetNoPrefix'),
    other: t('adminDashboard.users.snippetsOtherPrefix'),
  } as Record<string, string>;
  const counted = (number: number, text: string, color?: string) => (
    <>
      <Box component="b" sx={{ color }}>
        {number}
      </Box>{' '}
      {text}
    </>
  );
  return (
    <Box sx={{ display: 'grid', gap: 1.5, maxWidth: 860 }}>
      <Box sx={{ color: 'text.secondary' }}>{t('adminDashboard.users.snippetsSummaryNote')}</Box>
      <Line
        parts={[
          counted(count, t('adminDashboard.users.personalSnippets')),
          counted(successCount, t('adminDashboard.users.successfulExpansions')),
          counted(
            errorCount,
            t('adminDashboard.users.failedExpansions'),
            errorCount > 0 ? 'error.main' : undefined,
          ),
        ]}
      />
      <Line
        parts={[
          counted(demoCount, t('adminDashboard.users.demoExpansions')),
          <>
            {t('adminDashboard.users.firstRealExpansion')}{' '}
            <b>
              {firstRealExpansionAt
                ? formatDateTime(firstRealExpansionAt)
                : t(`adminDashboard.users.${unrecorded}`)}
            </b>
          </>,
          starterPack && (
            <>
              {t('adminDashboard.users.starterPack')} <b>{starterPack}</b>
            </>
          ),
        ]}
      />
      {count === 0 ? (
        <Box sx={{ color: 'text.secondary' }}>{t('adminDashboard.users.noSnippets')}</Box>
      ) : (
        <>
          <Line
            lead={t('adminDashboard.users.snippetsByType')}
            parts={[
              ...mostFirst(byType).map(([type, number]) => (
                <>
                  {type} <b>{number}</b>
                </>
              )),
            ]}
          />
          <Line
            lead={t('adminDashboard.users.snippetsByPrefix')}
            parts={[
              ...mostFirst(byPrefix).map(([prefix, number]) => (
                <>
                  {Object.hasOwn(prefixes, prefix) ? prefixes[prefix] : <code>{prefix}</code>} <b>{number}</b>
                </>
              )),
            ]}
          />
          <Line
            parts={[
              <>
                {t('adminDashboard.users.snippetsLastCreated')} <b>{formatDateTime(lastCreatedAt)}</b>
              </>,
              <>
                {t('adminDashboard.users.snippetsLastUpdated')} <b>{formatDateTime(lastUpdatedAt)}</b>
              </>,
            ]}
          />
        </>
      )}
    </Box>
  );
};
