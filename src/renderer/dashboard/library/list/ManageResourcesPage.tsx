/** "My Snippets": the user's library. */
import ArticleOutlined from '@mui/icons-material/ArticleOutlined';
import { type ComponentType, useCallback, useEffect, useRef, useState } from 'react';
import { useLocation, useSearchParams } from 'react-router';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLibraryNews } from '#renderer/foundation/sync/useLibraryNews.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { exportResources, getGeneralResourceFolders } from '#renderer/snippets/resourceActions.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { EVERY_TYPE } from '#shared/snippet/snippetTypes.ts';
import { openFolders } from '../folders/openFolders.ts';
import { openImport } from '../import/openImport.ts';
import type { CardProps, ResourcePrefill } from '../snippet-form/snippetFormData.ts';
import { openCreateSnippet, openEditSnippet, preloadSnippetForms } from '../snippet-form/snippetModals.ts';
import { openTrash } from '../trash/openTrash.ts';
import { LibraryView } from './LibraryView.tsx';
import { OtherLibraries } from './OtherLibraries.tsx';
import { RestoreDeleted } from './RestoreDeleted.tsx';
import { type LibraryQuery, useSnippetLibrary } from './useSnippetLibrary.ts';

const START: LibraryQuery = { q: '', type: EVERY_TYPE, orderBy: 'created_at', orderDirection: 'desc' };

interface Props {
  /** Above the list. */
  cards: ComponentType<CardProps>[];
}

const ManageResourcesPage = ({ cards }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const { resourcesCount, exportResourcesLoader, generalResourceFolders } = useDashboard(
    (state) => state.resourcesReducer,
  );
  const [asked, setQuery] = useState(START);
  // A folder that was deleted no longer shows in the filter, so it must not narrow the list either.
  const isThere = (id: string) => generalResourceFolders.some((folder) => String(folder.id) === id);
  const query = { ...asked, folderId: asked.folderId?.split(',').filter(isThere).join(',') };
  const [address, setAddress] = useSearchParams();
  const search = useRef<HTMLInputElement>(null);
  const library = useSnippetLibrary(query);
  const { refresh: reload } = library;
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
  useLibraryNews(reloadFolders);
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

  const exportAll = async () => {
    const reply = await dispatch(exportResources());
    if (reply) appUtils.downloadCsv(reply.data, 'snippets');
  };

  return (
    <LibraryView
      title={t('manageResources.myResourcesLibrary')}
      library={library}
      query={query}
      onQuery={(change) => setQuery((before) => ({ ...before, ...change }))}
      queryKey={JSON.stringify([query, starts])}
      searchRef={search}
      onRefresh={refreshAll}
      head={{
        onCreate: () => create(),
        onExport: () => void exportAll(),
        exporting: exportResourcesLoader,
        onImport: () => void dispatch(openImport({ updateResourcesTable: refreshAll })),
        onTrash: showTrash,
        onFolders: showFolders,
        links: <OtherLibraries />,
      }}
      tools={{ folders: generalResourceFolders, onFolders: showFolders }}
      none={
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
      }
      onOpen={open}
      deleteWarning={resourcesCount === 1 && t('manageResources.deleteLastResourceWarning')}
    >
      {cards.map((Card, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a fixed table
        <Card key={at} onCreate={create} />
      ))}
    </LibraryView>
  );
};

export default ManageResourcesPage;
