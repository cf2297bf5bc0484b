import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { getUserStats } from '#renderer/dashboard/data/aiUsageActions.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import type { UsageStats } from '#renderer/dashboard/data/usageAnalyticsReducer.ts';
import { getUserCredits } from '#renderer/foundation/actions/creditActions.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { requestToken } from '#shared/requestToken.ts';
import type { Translate } from '#shared/translate.ts';
import { formatCredits, formatCreditsLabel, SMALLEST_CREDIT } from './usageDisplay.ts';

interface Sum {
  actions: number;
  speech: number;
  ai: number;
}

const sumOf = (stats: UsageStats[] = []): Sum => {
  const total = (field: keyof UsageStats) => stats.reduce((sum, row) => sum + (Number(row[field]) || 0), 0);
  return {
    actions: total('session_count'),
    speech: total('total_speech_credits'),
    ai: total('total_ai_credits'),
  };
};

const PERIODS = {
  today: (now: Date) => new Date(now.getFullYear(), now.getMonth(), now.getDate()).toISOString(),
  thisMonth: (now: Date) => new Date(now.getFullYear(), now.getMonth(), 1).toISOString(),
  allTime: () => null,
};
const NAMES = ['today', 'thisMonth', 'allTime'] as const;

const partsOf = ({ ai, speech }: Sum, t: Translate): string =>
  [[ai, t('profile.aiCredits')] as const, [speech, t('profile.speechCredits')] as const]
    .filter(([credits]) => credits >= SMALLEST_CREDIT)
    .map(([credits, name]) => `${formatCredits(credits, t)} ${name}`)
    .join(' · ');

/** Five in one row, else in rows without a gap at their end. */
const cards = {
  display: 'grid',
  gridTemplateColumns: 'repeat(5, 1fr)',
  gap: 1.5,
  m: 0,
  mb: 3,
  '@media (max-width: 860px)': {
    gridTemplateColumns: 'repeat(3, 1fr)',
    '& > :first-of-type': { gridColumn: 'span 2' },
  },
} as const;

/** Its lines stand level with those of the cards beside it, also where a title needs two. */
const card = {
  display: 'grid',
  gridRow: 'span 3',
  gridTemplateRows: 'subgrid',
  rowGap: 0,
  minWidth: 0,
  px: 2,
  py: 1.5,
  border: 1,
  borderColor: 'divider',
  borderRadius: '16px',
} as const;

const Card = ({ title, value, detail }: { title: string; value: string; detail?: string }) => (
  <Box sx={card}>
    <Typography component="dt" color="textSecondary">
      {title}
    </Typography>
    <Typography component="dd" variant="h5" sx={{ m: 0, mt: 0.5 }}>
      {value}
    </Typography>
    {detail && (
      <Typography component="dd" variant="caption" color="textSecondary" sx={{ m: 0, display: 'block' }}>
        {detail}
      </Typography>
    )}
  </Box>
);

interface Props {
  feature: string;
  status: string;
  /** Changes with each further run, and at midnight. */
  refresh: number;
}

/** What is left, and what was spent: today, this month, in all. */
export const UsageSummaryCards = ({ feature, status, refresh }: Props) => {
  const { t, number, colon } = useLocale();
  const { credits, creditsLoaded } = useDashboard((state) => state.creditsReducer);
  const dispatch = useAppDispatch();
  const [sums, setSums] = useState<(Sum | null)[] | null>(null);
  const [answers] = useState(requestToken);

  const userId = useShared((state) => state.usersReducer.user?.id);
  // biome-ignore lint/correctness/useExhaustiveDependencies: anew with each piece of news
  useEffect(() => {
    if (userId) void dispatch(getUserCredits(userId));
  }, [dispatch, userId, refresh]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: anew with each piece of news
  useEffect(() => {
    const isLatest = answers.next();
    const now = new Date();
    const ask = (name: (typeof NAMES)[number]) =>
      dispatch(getUserStats({ feature, status, startDate: PERIODS[name](now) }));
    void Promise.all(NAMES.map(ask)).then((bodies) => {
      if (isLatest()) setSums(bodies.map((body) => (body ? sumOf(body.data) : null)));
    });
    return answers.cancel;
  }, [dispatch, answers, feature, status, refresh]);

  /** What could not be read is not zero. */
  const unknown = sums ? '–' : '…';
  return (
    <Box component="dl" aria-busy={!sums} sx={cards}>
      <Card
        title={t('profile.aiCreditsLeft')}
        value={creditsLoaded ? number(credits.aiCredits ?? 0) : '…'}
        {...(creditsLoaded && {
          detail: `${t('profile.speechCredits')}${colon}${number(credits.aiSpeechCredits ?? 0)}`,
        })}
      />
      {NAMES.map((name, index) => {
        const sum = sums?.[index];
        return (
          <Card
            key={name}
            title={t(`usage.${name}`)}
            value={sum ? formatCreditsLabel(sum.ai + sum.speech, t) : unknown}
            {...(sum && { detail: partsOf(sum, t) })}
          />
        );
      })}
      <Card title={t('usage.actions')} value={sums?.[2] ? String(sums[2].actions) : unknown} />
    </Box>
  );
};
