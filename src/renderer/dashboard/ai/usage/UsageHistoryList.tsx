import CloudOffOutlined from '@mui/icons-material/CloudOffOutlined';
import ReceiptLongOutlined from '@mui/icons-material/ReceiptLongOutlined';
import Box from '@mui/material/Box';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useCallback, useMemo, useRef, useState } from 'react';
import type { UsageRow } from '#renderer/dashboard/data/usageRows.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { ConfirmDialog } from '#renderer/ui/ConfirmDialog.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import useLoadMoreSentinel from '#renderer/ui/useLoadMoreSentinel.ts';
import type { ResultHistoryEntry } from '#shared/records.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { useResultActions } from '../results/useResultActions.ts';
import { assignLocalResults } from './localResults.ts';
import { UsageRows } from './UsageRows.tsx';
import { usageTitle } from './usageDisplay.ts';
import { useLocalResults } from './useLocalResults.ts';
import { type UsageList, useUsageHistory } from './useUsageHistory.ts';

interface Props {
  list: UsageList;
  /** Changes with each further run, and at midnight. */
  refresh: number;
  openRecentResults(): void;
}

interface OpenMenu {
  row: UsageRow;
  anchor: Element;
  /** As it was when the menu opened: with a further run it may turn out to belong to that one. */
  result: ResultHistoryEntry | undefined;
}

/** Each run with its cost; those whose text is kept on this computer offer it. */
export const UsageHistoryList = ({ list, refresh, openRecentResults }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { rows, loading, failed, hasNextPage, loadMore, retry, remove } = useUsageHistory(list, refresh);
  const { data: entries, retention, reload } = useLocalResults(refresh);
  const { copy, showFullText, saveAsSnippet } = useResultActions(reload);
  const [menu, setMenu] = useState<OpenMenu | null>(null);
  const [deleting, setDeleting] = useState<UsageRow | null>(null);

  const results = useMemo(() => assignLocalResults(rows, entries), [rows, entries]);
  const latest = useRef(results);
  latest.current = results;
  // Always the same one: else each further page would draw all rows anew.
  const openMenu = useCallback(
    (row: UsageRow, anchor: Element) => setMenu({ row, anchor, result: latest.current.get(String(row.id)) }),
    [],
  );

  const [sentinel, { rootRef }] = useLoadMoreSentinel({
    loading,
    hasNextPage,
    onLoadMore: loadMore,
    disabled: failed,
    // Enough for a fast turn of the wheel while the next rows are on their way.
    rootMargin: '0px 0px 2400px 0px',
  });
  // The whole screen scrolls.
  const findScroller = useCallback(
    (element: HTMLElement | null) => rootRef(element?.closest('main') ?? null),
    [rootRef],
  );

  const confirmed = async ({ id }: UsageRow) => {
    const isGone = await remove(id);
    dispatch(
      isGone
        ? setSnackbarMessage(t('usage.deleteUsageSuccess'), 'success')
        : setSnackbarMessage(t('usage.deleteUsageFailed'), 'error'),
    );
  };

  const choices = ({ row, result }: OpenMenu): [text: TextKey, run: () => void][] => {
    const own: [TextKey, () => void][] = result
      ? [
          ['usage.showFullText', () => showFullText(result, usageTitle(row, t))],
          ['usage.copy', () => void copy(result)],
          ['usage.saveAsSnippet', () => saveAsSnippet(result, row.command_name || result.commandName)],
        ]
      : [];
    if (!result && retention !== 'off') own.push(['usage.openRecentResults', openRecentResults]);
    return [...own, ['usage.deleteUsageEntry', () => setDeleting(row)]];
  };

  const retryButton = (
    <AppButton className="main-btn-secondary" onClick={retry}>
      {t('usage.retry')}
    </AppButton>
  );

  const content = () => {
    if (!rows.length && failed)
      return (
        <EmptyState
          role="alert"
          icon={<CloudOffOutlined />}
          title={t('usage.loadFailed')}
          action={retryButton}
        />
      );
    if (!rows.length && loading) return <Loader />;
    if (!rows.length)
      return (
        <EmptyState icon={<ReceiptLongOutlined />} title={t('usage.noUsageYet')}>
          {t('usage.emptyAllSubtext')}
        </EmptyState>
      );
    return (
      <>
        <UsageRows rows={rows} results={results} onMenu={openMenu} />
        {failed && (
          <Box
            role="alert"
            sx={{ display: 'flex', alignItems: 'center', justifyContent: 'center', gap: 2, py: 3 }}
          >
            {t('usage.loadFailed')}
            {retryButton}
          </Box>
        )}
        {!failed && (loading || hasNextPage) && (
          <div ref={sentinel}>
            <Loader padding="2rem" />
          </div>
        )}
      </>
    );
  };

  return (
    <Box ref={findScroller}>
      {content()}
      <Menu open={menu !== null} anchorEl={menu?.anchor} onClose={() => setMenu(null)}>
        {menu &&
          choices(menu).map(([text, run]) => (
            <MenuItem
              key={text}
              onClick={() => {
                setMenu(null);
                run();
              }}
            >
              {t(text)}
            </MenuItem>
          ))}
      </Menu>
      <ConfirmDialog
        open={deleting !== null}
        onClose={() => setDeleting(null)}
        title={t('usage.deleteUsageConfirm')}
        execute={() => deleting && confirmed(deleting)}
      />
    </Box>
  );
};
