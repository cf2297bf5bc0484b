import ChevronRight from '@mui/icons-material/ChevronRight';
import Box from '@mui/material/Box';
import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import {
  deleteResourceExample,
  getResourceExampleCategoryDetails,
} from '#renderer/dashboard/data/exampleActions.ts';
import type { ResourceExample } from '#renderer/dashboard/data/exampleRecords.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { categoryText } from './categoryLooks.ts';
import { ExampleList } from './ExampleList.tsx';
import { ExampleTagPicker } from './ExampleTagPicker.tsx';
import { type Order, OrderChoice } from './InlineChoice.tsx';
import { ResourceExampleWrapper } from './ResourceExampleWrapper.tsx';
import { useExampleList } from './useExampleList.ts';

const SEARCH_DELAY_MS = 1000;
const PAGE_SIZE = 20;

/** The accepted examples of one category. */
export const ResourceExamplesListWrapper = ({ categoryId }: { categoryId: string }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  // Until this category's details are there the store holds those of the one seen before.
  const category = useDashboard((state) => state.resourceExamplesReducer.resourceExampleCategoryDetails);
  const [q, setQ] = useState('');
  const [orderDirection, setOrder] = useState<Order>('desc');
  const [tags, setTags] = useState<string[]>([]);
  const list = useExampleList(
    { q, categoryId, orderDirection, tags: tags.join(','), status: 'active', pageSize: PAGE_SIZE },
    '0px 0px 400px 0px',
  );
  const [ask, dialog] = useConfirm();
  useEffect(() => void dispatch(getResourceExampleCategoryDetails(categoryId)), [dispatch, categoryId]);

  const remove = ({ id }: ResourceExample) =>
    ask({
      title: `\u26d4\ufe0f ${t('resourceCenter.deleteExampleConfirm')}`,
      run: () => {
        list.reset();
        return dispatch(deleteResourceExample(id));
      },
      after: () => {
        void list.reload();
        dispatch(setSnackbarMessage(t('resourceCenter.exampleDeleted'), 'success'));
      },
    });

  return (
    <div className="ResourceExamplesListWrapper">
      <PageHeader
        title={
          <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
            <TextLink onClick={() => navigate('/resource-center')}>{t('resourceCenter.tabBrowse')}</TextLink>
            {String(category.id) === categoryId && (
              <>
                <ChevronRight aria-hidden />
                <span>{categoryText(t, category.name ?? '')}</span>
              </>
            )}
          </Box>
        }
        lead={t('resourceCenter.exploreCollectionTitle')}
      />
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'flex-start', gap: 1.5, mb: 3 }}>
        <SearchField
          value={q}
          onSearch={setQ}
          label={t('resourceCenter.searchByName')}
          delayMs={SEARCH_DELAY_MS}
          sx={{ flex: '1 1 220px' }}
        />
        <ExampleTagPicker variant="filter" tags={tags} onChange={setTags} sx={{ flex: '1 1 220px' }} />
        <OrderChoice value={orderDirection} onChange={setOrder} />
      </Box>
      <ExampleList list={list}>
        {(example) => (
          <ResourceExampleWrapper key={example.id} example={example} onDelete={() => remove(example)} />
        )}
      </ExampleList>
      {dialog}
    </div>
  );
};
