/** "My Snippets": the user's library. */
import ArticleOutlined from '@mui/icons-material/ArticleOutlined';
import SearchOff from '@mui/icons-material/SearchOff';
import Box from '@mui/material/Box';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useLocation, useSearchParams } from 'react-router';
import { openFolders } from '#renderer/dashboard/folders/openFolders.ts';
import { around } from '#renderer/dashboard/frame/around.ts';
import { openImport } from '#renderer/dashboard/import/openImport.ts';
import type { ResourcePrefill } from '#renderer/dashboard/snippet-form/snippetFormData.ts';
import {
  openCreateSnippet,
  openEditSnippet,
  preloadSnippetForms,
} from '#renderer/dashboard/snippet-form/snippetModals.ts';
import { useDashboard } from '#renderer/dashboard/stores.ts';
import { openTrash } from '#renderer/dashboard/trash/openTrash.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import {
  deleteResource,
  exportResources,
  getGeneralResourceFolders,
} from '#renderer/snippets/resourceActions.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { ConfirmDialog } from '#renderer/ui/ConfirmDialog.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { SlowLoadLine } from '#renderer/ui/SlowLoadLine.tsx';
import { EVERY_TYPE } from '#shared/snippet/snippetTypes.ts';
import { LibraryToolbar } from './LibraryToolbar.tsx';
import { ManageResourcesPageHeader } from './ManageResourcesPageHeader.tsx';
import { OtherLibraries } from './OtherLibraries.tsx';
import { RestoreDeleted } from './RestoreDeleted.tsx';
import { SnippetList } from './SnippetList.tsx';
import { StaleRows } from './StaleRows.tsx';
import { useHeldHeight } from './useHeldHeight.ts';
import { type LibraryQuery, useSnippetLibrary } from './useSnippetLibrary.ts';

const START: LibraryQuery = { q: '', type: EVERY_TYPE, orderBy: 'created_at', orderDirection: 'desc' };

const ManageResourcesPage = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const {
    resourcesCount,
    resourcesCountLoader,
    resourcesLoading,
    exportResourcesLoader,
    generalResourceFolders,
  } = useDashboard((state) => state.resourcesReducer);
  const [asked, setQuery] = useState(START);
  // A folder that was deleted no longer shows in the filter, so it must not narrow the list either.
  const isThere = (id: string) => generalResourceFolders.some((folder) => String(folder.id) === id);
  const query = { ...asked, folderId: asked.folderId?.split(',').filter(isThere).join(',') };
  const [deleting, setDeleting] = useState<Snippet | null>(null);
  const [address, setAddress] = useSearchParams();
  const search = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const frame = useHeldHeight();
  const { rows, total, failed, reach, isWaiting, refresh: reload } = useSnippetLibrary(query);
  /** How often the list has been sent to its top, where a new snippet shows. */
  const [starts, setStarts] = useState(0);

  const create = useCallback(
    (prefill: ResourcePrefill | null = null, onboardingGuide = false) =>
      void dispatch(
        openCreateSnippet({
          prefill,
          onboardingGuide,
          updateResourcesTable: () => {
            setStarts((count) => count + 1);
            // A search or a filter might hide the new one.
            setQuery(({ orderBy, orderDirection }) => ({ ...START, orderBy, orderDirection }));
            return reload();
          },
        }),
      ),
    [dispatch, reload],
  );
  const open = useCallback(
    ({ id }: Snippet) => void dispatch(openEditSnippet({ resourceId: id, updateResourcesTable: reload })),
    [dispatch, reload],
  );

  useEffect(() => {
    void dispatch(getGeneralResourceFolders({ userId }));
    const timer = setTimeout(preloadSnippetForms, 300);
    return () => clearTimeout(timer);
  }, [dispatch, userId]);

  const action = address.get('action');
  const { state } = useLocation();
  useEffect(() => {
    if (action !== 'create-snippet') return;
    // Else coming back to the page would open the form again.
    setAddress({}, { replace: true });
    create(null, state?.onboardingGuide === true);
  }, [action, state, setAddress, create]);

  const reloadFolders = () => void dispatch(getGeneralResourceFolders({ userId }));
  const refreshAll = () => {
    reload();
    reloadFolders();
  };
  const isDialogOpen = useShared((state) => state.modalReducer.opened);
  const managesFolders = useRef(false);
  const showFolders = () => {
    managesFolders.current = true;
    void dispatch(openFolders({ getResourceFolders: reloadFolders, getResourcesData: reload }));
  };
  // One that came back from the trash is there again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once the dialog has closed
  useEffect(() => {
    if (isDialogOpen || !managesFolders.current) return;
    managesFolders.current = false;
    reloadFolders();
  }, [isDialogOpen]);
  const showTrash = () => void dispatch(openTrash({ updateResourcesTable: reload }));

  const remove = async () => {
    const reply = deleting && (await dispatch(deleteResource(deleting)));
    if (!reply) return;
    dispatch(setSnackbarMessage(t('manageResources.resourceDeleted'), 'success'));
    reload();
  };

  const exportAll = async () => {
    const reply = await dispatch(exportResources());
    if (reply) appUtils.downloadCsv(reply.data, 'snippets');
  };

  // Of the window: right after the start the keyboard is nowhere yet.
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const mainKey = event.ctrlKey || event.metaKey;
      // Under a dialog or a menu the page is hidden from assistive tools, and deaf.
      if (!mainKey || search.current?.closest('[aria-hidden="true"]')) return;
      if (event.key === 'n') create();
      else if (event.key === 'f') search.current?.focus();
      else return;
      event.preventDefault();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [create]);

  const content = () => {
    if (failed && !rows.length) return <ErrorState onRetry={reload} />;
    if (total === null) return <Loader />;
    if (total > 0)
      return (
        <SnippetList
          ref={list}
          isWaiting={isWaiting}
          onLeave={() => search.current?.focus()}
          label={t('manageResources.myResourcesLibrary')}
          rows={rows}
          total={total}
          queryKey={JSON.stringify([query, starts])}
          reach={reach}
          onOpen={open}
          onDelete={setDeleting}
        />
      );
    if (resourcesCount > 0)
      return (
        <EmptyState icon={<SearchOff />} title={t('manageResources.noResourcesAvailable')}>
          {t('manageResources.noResourcesMatch')}
        </EmptyState>
      );
    return (
      <EmptyState
        icon={<ArticleOutlined />}
        title={t('manageResources.noResourcesYet')}
        action={
          <>
            <AppButton className="main-btn-primary" onClick={() => create()}>
              {t('manageResources.createFirstResource')}
            </AppButton>
            <RestoreDeleted onOpen={showTrash} />
          </>
        }
      >
        {t('manageResources.emptyNothingExpands')}
      </EmptyState>
    );
  };

  return (
    <Box ref={frame} sx={{ display: 'flex', flexDirection: 'column', flex: '1 0 auto' }}>
      <ManageResourcesPageHeader
        pageTitle={() => t('manageResources.myResourcesLibrary')}
        resourcesCount={resourcesCount}
        resourcesCountLoader={resourcesCountLoader}
        unknown={failed && resourcesCount === 0}
        onCreate={() => create()}
        onExport={() => void exportAll()}
        exporting={exportResourcesLoader}
        onImport={() => void dispatch(openImport({ updateResourcesTable: refreshAll }))}
        onTrash={showTrash}
        onFolders={showFolders}
        onRefresh={refreshAll}
        links={<OtherLibraries />}
      />
      {around.cards.map((Card, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a fixed table
        <Card key={at} onCreate={create} />
      ))}
      <LibraryToolbar
        query={query}
        onChange={(change) => setQuery((before) => ({ ...before, ...change }))}
        folders={generalResourceFolders}
        onFolders={showFolders}
        onRefresh={refreshAll}
        searchRef={search}
        onLeave={() => list.current?.focus({ preventScroll: true })}
      />
      <SlowLoadLine loading={resourcesLoading && total !== null} />
      {failed && rows.length > 0 && <StaleRows onRetry={reload} />}
      {content()}
      <ConfirmDialog
        open={deleting !== null}
        onClose={() => setDeleting(null)}
        title={t('manageResources.deleteResourceConfirm')}
        content={
          resourcesCount === 1 ? t('manageResources.deleteLastResourceWarning') : (deleting?.name ?? '')
        }
        execute={remove}
      />
    </Box>
  );
};

export default ManageResourcesPage;
