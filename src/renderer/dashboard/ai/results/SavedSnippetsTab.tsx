import BookmarkAddOutlined from '@mui/icons-material/BookmarkAddOutlined';
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Typography from '@mui/material/Typography';
import { useCallback, useState } from 'react';
import { useNavigate } from 'react-router';
import { listSavedResultSnippets } from '#renderer/ai/resultHistory.ts';
import type { SortOrder } from '#renderer/dashboard/data/usageRows.ts';
import { openEditSnippet } from '#renderer/dashboard/library/snippet-form/snippetModals.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import type { ResultHistoryEntry } from '#shared/records.ts';
import { UsageSortToggle } from '../usage/UsageSortToggle.tsx';
import { formatDateTime } from '../usage/usageDisplay.ts';
import { previewOf } from './preview.ts';
import { TabHeader } from './TabHeader.tsx';
import { useGrowingList } from './useGrowingList.ts';

const STEP = 20;
const SEARCH_DELAY_MS = 180;
const ANSWER_LENGTH = 180;

/** The results that the user has made snippets of. */
export const SavedSnippetsTab = () => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const [query, setQuery] = useState('');
  const [sortOrder, setSortOrder] = useState<SortOrder>('DESC');

  const read = useCallback(
    async (limit: number) => {
      const { data: rows } = await listSavedResultSnippets({ query, limit, sortOrder }).catch(() => ({
        data: [],
      }));
      return { rows, hasMore: rows.length >= limit };
    },
    [query, sortOrder],
  );
  const { found, growing, reload, listRef, endRef } = useGrowingList(read, STEP);

  const open = ({ savedResourceId }: ResultHistoryEntry) => {
    if (!savedResourceId) return void navigate('/manage-resources');
    dispatch(openEditSnippet({ resourceId: savedResourceId, updateResourcesTable: () => void reload() }));
  };

  const content = () => {
    if (!found) return <Loader />;
    if (!found.rows.length)
      return (
        <EmptyState icon={<BookmarkAddOutlined />} title={t('usage.savedSnippets.emptyTitle')}>
          {t('usage.savedSnippets.emptySubtitle')}
        </EmptyState>
      );
    return (
      <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fill, minmax(260px, 1fr))', gap: 1.5 }}>
        {found.rows.map((result) => (
          <ButtonBase
            key={result.id}
            onClick={() => open(result)}
            sx={{
              display: 'block',
              p: 2,
              textAlign: 'start',
              border: 1,
              borderColor: 'divider',
              borderRadius: '16px',
              '&:hover': { borderColor: 'primary.main' },
            }}
          >
            <Typography variant="caption" color="primary" component="div">
              {t('usage.savedSnippets.savedFromAI')}
            </Typography>
            <Typography component="div" sx={{ fontWeight: 700 }} noWrap>
              {result.commandName || t('usage.recentResults.savedResult')}
            </Typography>
            <Typography component="div" sx={{ my: 0.5 }}>
              {previewOf(result.outputText, ANSWER_LENGTH)}
            </Typography>
            <Typography variant="caption" color="textSecondary" component="div">
              {formatDateTime(result.savedAt ?? result.createdAt, locale)}
            </Typography>
          </ButtonBase>
        ))}
      </Box>
    );
  };

  return (
    <Box ref={listRef}>
      <TabHeader title={t('usage.savedSnippets.title')} lead={t('usage.savedSnippets.subtitle')}>
        <SearchField
          value={query}
          onSearch={setQuery}
          label={t('usage.savedSnippets.searchPlaceholder')}
          delayMs={SEARCH_DELAY_MS}
        />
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
