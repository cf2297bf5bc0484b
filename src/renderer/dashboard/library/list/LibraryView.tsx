/** One library on the screen: its head, its search, and its list or what stands in place of that. */
import SearchOff from '@mui/icons-material/SearchOff';
import Box from '@mui/material/Box';
import { type ComponentProps, type ReactNode, type RefObject, useRef, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { deleteResource } from '#renderer/snippets/resourceActions.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { ConfirmDialog } from '#renderer/ui/ConfirmDialog.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { SlowLoadLine } from '#renderer/ui/SlowLoadLine.tsx';
import { useWindowKeys } from '#renderer/ui/useWindowKeys.ts';
import { LibraryToolbar } from './LibraryToolbar.tsx';
import { ManageResourcesPageHeader } from './ManageResourcesPageHeader.tsx';
import { SnippetList } from './SnippetList.tsx';
import { StaleRows } from './StaleRows.tsx';
import { useHeldHeight } from './useHeldHeight.ts';
import type { LibraryQuery, useSnippetLibrary } from './useSnippetLibrary.ts';

type Head = ComponentProps<typeof ManageResourcesPageHeader>;

interface Props {
  title: string;
  library: ReturnType<typeof useSnippetLibrary>;
  query: LibraryQuery;
  onQuery(change: Partial<LibraryQuery>): void;
  /** Names the query: another one sends the list to its top. */
  queryKey?: string;
  searchRef: RefObject<HTMLInputElement | null>;
  onRefresh?(): void;
  head: Omit<Head, 'pageTitle' | 'resourcesCount' | 'resourcesCountLoader' | 'unknown' | 'onRefresh'>;
  tools?: Pick<ComponentProps<typeof LibraryToolbar>, 'folders' | 'onFolders' | 'children'>;
  /** What a library without any snippet says. */
  none: ReactNode;
  onOpen(snippet: Snippet): void;
  mayChange?(snippet: Snippet): boolean;
  /** Said in place of a snippet's name before it is deleted. */
  deleteWarning?: string | false;
  /** What stands between head and search. */
  children?: ReactNode;
}

export const LibraryView = (props: Props) => {
  const { title, library, query, onQuery, searchRef, head, tools, none, onOpen, mayChange } = props;
  const { rows, total, failed, isHere, reach, isWaiting, refresh } = library;
  const { queryKey = JSON.stringify(query), onRefresh = refresh, deleteWarning, children } = props;
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { resourcesCount, resourcesCountLoader, resourcesLoading } = useDashboard(
    (state) => state.resourcesReducer,
  );
  const [deleting, setDeleting] = useState<Snippet | null>(null);
  const list = useRef<HTMLDivElement>(null);
  const frame = useHeldHeight();

  // The window hears these keys: right after the start the keyboard is nowhere yet.
  useWindowKeys((event) => {
    const mainKey = event.ctrlKey || event.metaKey;
    // Under a dialog or a menu the page is hidden from assistive tools, and deaf.
    if (!mainKey || searchRef.current?.closest('[aria-hidden="true"]')) return;
    if (event.key === 'n') head.onCreate();
    else if (event.key === 'f') searchRef.current?.focus();
    else return;
    event.preventDefault();
  });

  const remove = async () => {
    if (!deleting || !(await dispatch(deleteResource(deleting)))) return;
    dispatch(setSnackbarMessage(t('manageResources.resourceDeleted'), 'success'));
    void refresh();
  };

  const content = () => {
    if (failed && !rows.length && !isHere) return <ErrorState onRetry={refresh} />;
    if (total === null) return <Loader />;
    if (total > 0)
      return (
        <SnippetList
          ref={list}
          isWaiting={isWaiting}
          onLeave={() => searchRef.current?.focus()}
          label={title}
          rows={rows}
          total={total}
          queryKey={queryKey}
          reach={reach}
          onOpen={onOpen}
          onDelete={setDeleting}
          {...(mayChange && { mayChange })}
        />
      );
    if (resourcesCount > 0)
      return (
        <EmptyState icon={<SearchOff />} title={t('manageResources.noResourcesAvailable')}>
          {t('manageResources.noResourcesMatch')}
        </EmptyState>
      );
    return none;
  };

  return (
    <Box ref={frame} sx={{ display: 'flex', flexDirection: 'column', flex: '1 0 auto' }}>
      <ManageResourcesPageHeader
        {...head}
        pageTitle={() => title}
        resourcesCount={resourcesCount}
        resourcesCountLoader={resourcesCountLoader}
        unknown={failed && resourcesCount === 0}
        onRefresh={onRefresh}
      />
      {children}
      <LibraryToolbar
        {...tools}
        query={query}
        onChange={onQuery}
        onRefresh={onRefresh}
        searchRef={searchRef}
        onLeave={() => list.current?.focus()}
      />
      <SlowLoadLine loading={resourcesLoading && total !== null} />
      {failed && (rows.length > 0 || isHere) && <StaleRows onRetry={refresh} />}
      {content()}
      <ConfirmDialog
        open={deleting !== null}
        onClose={() => setDeleting(null)}
        title={t('manageResources.deleteResourceConfirm')}
        content={deleteWarning || (deleting?.name ?? '')}
        execute={remove}
      />
    </Box>
  );
};
