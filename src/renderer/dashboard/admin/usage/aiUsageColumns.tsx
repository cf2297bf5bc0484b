import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import type { GridColDef } from '@mui/x-data-grid';
import type { AIUsageRecord } from '#renderer/dashboard/data/adminRecords.ts';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import type { Translate } from '#shared/translate.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { balanceText, creditText, durationText, featureSign, spokenLanguage } from './aiUsageTexts.ts';

const MODELS = {
  'gpt-4o-transcribe': { name: 'enhanced', color: 'success' },
  'gpt-4o-mini-transcribe': { name: 'mini', color: 'info' },
} as const;

const Version = ({ row }: { row: AIUsageRecord }) => {
  const { client_app_version: version, client_app_os: system } = row;
  const muted = (text: string) => (
    <Box component="span" sx={{ color: 'text.secondary' }}>
      {text}
    </Box>
  );
  if (!version) return muted('-');
  return (
    <span title={system ? `${version} on ${system}` : version}>
      {version} {system && muted(`(${system})`)}
    </span>
  );
};

export const aiUsageColumns = (t: Translate): GridColDef<AIUsageRecord>[] => {
  const column = (
    field: keyof AIUsageRecord,
    name: TextIn<'adminDashboard.aiUsage'>,
    width: number,
    read: (row: AIUsageRecord) => string | number,
    more: Partial<GridColDef<AIUsageRecord>> = {},
  ): GridColDef<AIUsageRecord> => ({
    field,
    headerName: t(`adminDashboard.aiUsage.${name}`),
    width,
    valueGetter: (_, row) => read(row),
    ...more,
  });
  const bold = { renderCell: ({ value }: { value?: unknown }) => <b>{String(value)}</b> };
  const notSorted = { sortable: false };

  return [
    column('id', 'id', 80, ({ id }) => id),
    column('user_id', 'userId', 80, (row) => row.user_id || '-', bold),
    column('user_email', 'email', 220, (row) => row.user_email ?? row.user?.email ?? '-', {
      ...notSorted,
      ...bold,
    }),
    column('user_name', 'name', 150, (row) => row.user_name || row.user?.fullName || '-', {
      ...notSorted,
      renderCell: ({ value }) => <bdi>{value}</bdi>,
    }),
    column('feature_type', 'feature', 130, ({ feature_type: type }) => `${featureSign(type)} ${type || '-'}`),
    column('duration_seconds', 'duration', 95, (row) => durationText(row.duration_seconds)),
    column('transcription_model', 'model', 130, (row) => row.transcription_model || '-', {
      renderCell: ({ value }) => {
        const known = MODELS[value as keyof typeof MODELS];
        return known ? (
          <Chip
            size="small"
            variant="outlined"
            color={known.color}
            label={t(`adminDashboard.aiUsage.${known.name}`)}
          />
        ) : (
          value
        );
      },
    }),
    column('language', 'language', 110, (row) => spokenLanguage(row, t('adminDashboard.aiUsage.autoDetect'))),
    column('client_app_version', 'appVersion', 130, (row) => row.client_app_version ?? '', {
      renderCell: Version,
    }),
    column('ai_speech_credits_consumed', 'speechCredits', 125, (row) =>
      creditText(row.ai_speech_credits_consumed),
    ),
    column('ai_credits_consumed', 'aiCredits', 100, (row) => creditText(row.ai_credits_consumed)),
    column('remaining_credits_at_time', 'balanceAfterUsage', 155, (row) =>
      balanceText(row.remaining_credits_at_time, '-'),
    ),
    column(
      'user_ai_credits_now',
      'aiBalanceNow',
      130,
      (row) => balanceText(row.user_ai_credits_now, '—'),
      notSorted,
    ),
    column(
      'user_ai_speech_credits_now',
      'speechBalanceNow',
      155,
      (row) => balanceText(row.user_ai_speech_credits_now, '—'),
      notSorted,
    ),
    column('billing_owner', 'billing', 100, (row) => row.billing_owner || '-', {
      renderCell: ({ value }) => (value === '-' ? value : <Chip size="small" label={value} />),
    }),
    column('word_count', 'words', 95, (row) => row.word_count ?? '—'),
    column('created_at', 'created', 190, (row) => formatDateTime(row.created_at), bold),
    column('updated_at', 'updated', 190, (row) => formatDateTime(row.updated_at), bold),
  ];
};
