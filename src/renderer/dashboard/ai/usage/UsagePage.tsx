/** "Usage & Credits": what the AI features have cost, and what came of it. */
import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import TextField from '@mui/material/TextField';
import { useEffect, useState } from 'react';
import { listen } from '#renderer/foundation/bridge.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { RecentResultsTab } from '../results/RecentResultsTab.tsx';
import { SavedSnippetsTab } from '../results/SavedSnippetsTab.tsx';
import { type UsageChoices, UsageFilterBar } from './UsageFilterBar.tsx';
import { UsageHistoryList } from './UsageHistoryList.tsx';
import { UsageSummaryCards } from './UsageSummaryCards.tsx';
import { RANGE_OPTIONS, startDateForRange, type UsageRange } from './usageDisplay.ts';

const TABS = {
  usage: 'usage.usageAndCreditsTab',
  results: 'usage.recentResultsTab',
  snippets: 'usage.savedSnippetsTab',
} as const;
type UsageTab = keyof typeof TABS;

const DAY_LOOK_MS = 60_000;
const dayOf = (now = new Date()) => now.setHours(0, 0, 0, 0);

/** Changes with the news of further runs, and at midnight: what was spent "today" is yesterday's then. */
const useRefresh = (): number => {
  const [news, setNews] = useState(0);
  const [day, setDay] = useState(() => dayOf());
  useEffect(() => listen('relayAnalyticsUpdated', () => setNews((count) => count + 1)), []);
  useEffect(() => {
    // A timer for midnight itself would be late after a sleep of the computer.
    const timer = setInterval(() => setDay(dayOf()), DAY_LOOK_MS);
    return () => clearInterval(timer);
  }, []);
  return day + news;
};

const UsagePage = () => {
  const t = useTranslate();
  const [tab, setTab] = useState<UsageTab>('usage');
  const [range, setRange] = useState<UsageRange>('7d');
  const [choices, setChoices] = useState<UsageChoices>({ feature: '', status: '', sortOrder: 'DESC' });
  const refresh = useRefresh();

  return (
    <>
      <PageHeader
        title={t('usage.title')}
        lead={t('usage.subtitle')}
        actions={
          <TextField
            select
            value={range}
            onChange={({ target }) => setRange(target.value as UsageRange)}
            slotProps={{ select: { 'aria-label': t(`usage.range.${range}`) } }}
            sx={{ minWidth: 160 }}
          >
            {RANGE_OPTIONS.map(({ value }) => (
              <MenuItem key={value} value={value}>
                {t(`usage.range.${value}`)}
              </MenuItem>
            ))}
          </TextField>
        }
      />
      <UsageSummaryCards feature={choices.feature} status={choices.status} refresh={refresh} />
      <Tabs
        value={tab}
        onChange={(_event, chosen: UsageTab) => setTab(chosen)}
        aria-label={t('usage.tabsAria')}
        sx={{ mb: 2 }}
      >
        {Object.entries(TABS).map(([name, text]) => (
          <Tab key={name} value={name} id={`usage-tab-${name}`} aria-controls="usage-panel" label={t(text)} />
        ))}
      </Tabs>
      <Box id="usage-panel" role="tabpanel" aria-labelledby={`usage-tab-${tab}`}>
        {tab === 'usage' && (
          <>
            <UsageFilterBar
              {...choices}
              onChange={(change) => setChoices((before) => ({ ...before, ...change }))}
            />
            <UsageHistoryList
              list={{ ...choices, startDate: startDateForRange(range) }}
              refresh={refresh}
              openRecentResults={() => setTab('results')}
            />
          </>
        )}
        {tab === 'results' && <RecentResultsTab refresh={refresh} />}
        {tab === 'snippets' && <SavedSnippetsTab />}
      </Box>
    </>
  );
};

export default UsagePage;
