import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import { useEffect } from 'react';
import {
  adminGetResourceExampleCategories,
  adminGetResourceExamplesData,
} from '#renderer/dashboard/data/adminActions.ts';
import { useAdmin } from '#renderer/dashboard/data/adminStore.ts';
import type { ExampleStatus, ResourceExample } from '#renderer/dashboard/data/exampleRecords.ts';
import { ExampleCard } from '#renderer/dashboard/library/examples/ExampleCard.tsx';
import { InlineChoice } from '#renderer/dashboard/library/examples/InlineChoice.tsx';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { CardGrid } from '#renderer/ui/CardGrid.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import Loader from '#renderer/ui/Loader.tsx';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import type { Id } from '#shared/records.ts';
import { CardListBar } from '../changelogs/CardListBar.tsx';
import type { ReviewData } from './ReviewResourceExampleModalWrapper.tsx';

const ReviewDialog = lazyComponent(
  async () => (await import('./ReviewResourceExampleModalWrapper.tsx')).ReviewResourceExampleModalWrapper,
);

const texts = 'adminDashboard.resourceExamples';

interface Filters {
  status: ExampleStatus;
  selectedCategory: Id | null;
}

/** What users have suggested for everybody: to be read, corrected, and taken in or not. */
const AdminResourceExamplesWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const categories = useAdmin((state) => state.resourceExampleCategories);
  useEffect(() => void dispatch(adminGetResourceExampleCategories()), [dispatch]);
  const { table } = useServerTable<ResourceExample, Filters>({
    first: {
      orderBy: 'created_at',
      orderDirection: 'desc',
      pageSize: 12,
      status: 'pending',
      selectedCategory: null,
    },
    load: ({ page, selectedCategory, ...query }) =>
      dispatch(
        adminGetResourceExamplesData({
          ...query,
          page: page + 1,
          orderBy: 'created_at',
          ...(selectedCategory !== null && { selectedCategory }),
        }),
      ),
  });
  const { rows, loading, onRetry, query, onQuery } = table;
  const { status, selectedCategory } = query as typeof query & Filters;
  const filter = (change: Partial<Filters>) => onQuery(change);

  const review = (example: ResourceExample) => {
    // Back to the first page, where the newest stand, and loaded anew.
    const data: ReviewData = { example, onDone: () => onQuery({}) };
    void dispatch(toggleGlobalModal({ opened: true, component: ReviewDialog, data: { ...data } }));
  };
  return (
    <>
      <PageHeader title={t('adminDashboard.tabResourceExamples')} />
      <CardListBar group="resourceExamples" searchLabel={t(`${texts}.searchByName`)} table={table} />
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1, mb: 2 }}>
        <InlineChoice
          value={status}
          onChange={(next) => filter({ status: next })}
          label={t(`${texts}.status`)}
          options={[
            ['pending', `${texts}.pending`],
            ['active', `${texts}.active`],
            ['declined', `${texts}.declined`],
          ]}
        />
        {categories.map(({ name, value }) => (
          <Chip
            key={value}
            label={name || '-'}
            variant={value === selectedCategory ? 'filled' : 'outlined'}
            color={value === selectedCategory ? 'primary' : 'default'}
            aria-pressed={value === selectedCategory}
            onClick={() => filter({ selectedCategory: value })}
          />
        ))}
      </Box>
      {loading && !rows.length && <Loader />}
      {!rows.length && onRetry && <ErrorState onRetry={onRetry} />}
      {!rows.length && !loading && !onRetry && <EmptyState title={t(`${texts}.noResourcesAvailable`)} />}
      <CardGrid busy={loading}>
        {rows.map((example) => (
          <ExampleCard
            key={example.id}
            example={example}
            className="ResourceExampleWrapper"
            onOpen={() => review(example)}
            chips={<Chip size="small" variant="outlined" label={t(`${texts}.${example.status}`)} />}
            actions={
              <>
                <Box sx={{ flex: 1, typography: 'caption', color: 'text.secondary' }}>
                  {t(`${texts}.creationDate`)} {formatDateTime(example.createdAt)}
                </Box>
                <AppButton className="main-btn-secondary main-btn-size-small" onClick={() => review(example)}>
                  {t(`${texts}.review`)}
                </AppButton>
              </>
            }
          />
        ))}
      </CardGrid>
    </>
  );
};

export default AdminResourceExamplesWrapper;
