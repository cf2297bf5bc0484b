import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import {
  deleteResourceExample,
  getPromoResourceExamplesCount,
} from '#renderer/dashboard/data/exampleActions.ts';
import type { ExampleStatus, ResourceExample } from '#renderer/dashboard/data/exampleRecords.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { ExampleList } from './ExampleList.tsx';
import { InlineChoice, type Order, OrderChoice } from './InlineChoice.tsx';
import { PromoProgressWrapper } from './PromoProgressWrapper.tsx';
import { ResourceExampleStatusWrapper } from './ResourceExampleStatusWrapper.tsx';
import { useExampleList } from './useExampleList.ts';

const SEARCH_DELAY_MS = 1000;
const PAGE_SIZE = 10;

/** What became of the examples that the user has suggested. */
export const PendingResourceExamplesWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const [q, setQ] = useState('');
  const [orderDirection, setOrder] = useState<Order>('desc');
  const [status, setStatus] = useState<ExampleStatus>('pending');
  const list = useExampleList(
    { q, orderDirection, status, pageSize: PAGE_SIZE, ...(userId != null && { userId }) },
    '500px',
  );
  const [ask, dialog] = useConfirm();
  useEffect(() => {
    if (userId) void dispatch(getPromoResourceExamplesCount({ userId, status: 'active' }));
  }, [dispatch, userId]);

  const remove = ({ id }: ResourceExample) =>
    ask({
      title: `\u26d4\ufe0f ${t('resourceCenter.deleteExampleConfirmPending')}`,
      run: () => dispatch(deleteResourceExample(id)),
      after: () => {
        void list.reload();
        dispatch(setSnackbarMessage(t('resourceCenter.exampleDeleted'), 'success'));
      },
    });

  return (
    <div className="PendingResourceExamplesWrapper">
      <Typography component="h2" color="textSecondary" sx={{ mb: 2 }}>
        {t('resourceCenter.pendingTitle')}
      </Typography>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1.5, mb: 3 }}>
        <SearchField
          value={q}
          onSearch={setQ}
          label={t('resourceCenter.searchByName')}
          delayMs={SEARCH_DELAY_MS}
          sx={{ flex: '1 1 220px' }}
        />
        <InlineChoice<ExampleStatus>
          value={status}
          onChange={setStatus}
          label={t('resourceCenter.tabPendingDeclined')}
          options={[
            ['pending', 'resourceCenter.statusPending'],
            ['declined', 'resourceCenter.statusDeclined'],
            ['active', 'resourceCenter.statusAccepted'],
          ]}
        />
        <OrderChoice value={orderDirection} onChange={setOrder} />
      </Box>
      <Box sx={{ mb: 3 }}>
        <PromoProgressWrapper />
      </Box>
      <ExampleList list={list}>
        {(example) => (
          <ResourceExampleStatusWrapper
            key={example.id}
            example={example}
            onDelete={() => remove(example)}
            onSaved={() => void list.reload()}
          />
        )}
      </ExampleList>
      {dialog}
    </div>
  );
};
