import HistoryOutlined from '@mui/icons-material/HistoryOutlined';
import Box from '@mui/material/Box';
import { useCallback, useState } from 'react';
import { useNavigate } from 'react-router';
import { deleteResultHistoryEntry, listResultHistory } from '#renderer/ai/resultHistory.ts';
import type { SortOrder } from '#renderer/dashboard/data/usageRows.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { useChange } from '#renderer/ui/useChange.ts';
import type { ResultHistoryEntry } from '#shared/records.ts';
import { UsageSortToggle } from '../usage/UsageSortToggle.tsx';
import { ResultItem } from './ResultItem.tsx';
import { TabHeader } from './TabHeader.tsx';
import { useGrowingList } from './useGrowingList.ts';
import { useResultActions } from './useResultActions.ts';

const STEP = 30;

/** What the AI has written lately, as long as the user lets it be kept. */
export const RecentResultsTab = ({ refresh }: { refresh: number }) => {
  const t = useTranslate();
  const navigate = useNavigate();
  const dispatch = useAppDispatch();
  const [sortOrder, setSortOrder] = useState<SortOrder>('DESC');

  const read = useCallback(
    async (limit: number) => {
      // One more tells whether there are more.
      const { retention, data } = await listResultHistory({ limit: limit + 1, sortOrder }).catch(() => ({
        retention: 'off' as const,
        data: [],
      }));
      return { retention, rows: data.slice(0, limit), hasMore: data.length > limit };
    },
    [sortOrder],
  );
  const { found, setFound, growing, reload, listRef, endRef } = useGrowingList(read, STEP);
  const { copy, showFullText, saveAsSnippet } = useResultActions(() => void reload());

  useChange(refresh, reload);

  const remove = async ({ id }: ResultHistoryEntry) => {
    const answer = await deleteResultHistoryEntry(id).catch(() => undefined);
    if (answer?.ok) setFound((now) => now && { ...now, rows: now.rows.filter((row) => row.id !== id) });
    else dispatch(setSnackbarMessage(t('common.anErrorOccurred'), 'error'));
  };

  const toSettings = (
    <AppButton className="main-btn-primary" onClick={() => navigate('/profile?tab=ai')}>
      {t('nav.settings')}
    </AppButton>
  );
  const content = () => {
    if (!found) return <Loader />;
    const state = found.retention === 'off' ? 'off' : 'empty';
    if (state === 'off' || !found.rows.length)
      return (
        <EmptyState
          icon={<HistoryOutlined />}
          title={t(`usage.recentResults.${state}Title`)}
          action={state === 'off' && toSettings}
        >
          {t(`usage.recentResults.${state}Subtitle`)}
        </EmptyState>
      );
    return (
      <Box component="ul" sx={{ display: 'grid', gap: 1.5, m: 0, p: 0, listStyle: 'none' }}>
        {found.rows.map((result) => (
          <ResultItem
            key={result.id}
            result={result}
            onShow={(title) => showFullText(result, title)}
            onCopy={() => void copy(result)}
            onSave={() => saveAsSnippet(result)}
            onDelete={() => void remove(result)}
          />
        ))}
      </Box>
    );
  };

  return (
    <Box ref={listRef}>
      <TabHeader title={t('usage.recentResults.title')} lead={t('usage.recentResults.subtitle')}>
        {found && found.rows.length > 0 && <UsageSortToggle value={sortOrder} onChange={setSortOrder} />}
      </TabHeader>
      {content()}
      {/* Another one each time: it may still be in sight, which is then news again. */}
      <div key={found?.rows.length} ref={endRef}>
        {growing && <Loader padding="2rem" />}
      </div>
    </Box>
  );
};
