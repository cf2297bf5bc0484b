import Box from '@mui/material/Box';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { type Ref, useEffect, useImperativeHandle } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import type { Ticket, TicketStatus } from '#renderer/dashboard/data/ticketRecords.ts';
import { deleteTicket, getTickets } from '#renderer/dashboard/data/ticketsService.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { CardPager } from '#renderer/ui/table/CardPager.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { TicketList } from './TicketList.tsx';

const STATUSES = ['active', 'completed'] as const;
const PAGE_SIZE = 5;

/** The address names the tab, so that a link can lead to it. */
const useStatus = (): [number, (tab: number) => void] => {
  const navigate = useNavigate();
  const [address] = useSearchParams();
  const tab = address.get('tabNumber') === '1' ? 1 : 0;
  return [
    tab,
    (next) => void navigate(`/customer-support?tab=${STATUSES[next]}&tabNumber=${next}`, { replace: true }),
  ];
};

export interface TicketTabsHandle {
  reload(): void;
}

export const TicketTabs = ({ ref }: { ref?: Ref<TicketTabsHandle> }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const [tab, setTab] = useStatus();
  const status: TicketStatus = STATUSES[tab]!;
  const [ask, dialog] = useConfirm();
  const { table, reload } = useServerTable<Ticket, { status: TicketStatus }>({
    first: { orderBy: 'updated_at', orderDirection: 'desc', pageSize: PAGE_SIZE, status },
    load: ({ page, pageSize, orderBy, orderDirection, status }) =>
      dispatch(getTickets({ userId, status, page: page + 1, pageSize, orderDirection, orderBy })),
    of: userId,
  });
  const { rows, loading, query, onQuery, total, onRetry } = table;
  useImperativeHandle(ref, () => ({ reload: () => void reload() }), [reload]);
  useEffect(() => {
    if (query.status !== status) onQuery({ status });
  }, [query.status, status, onQuery]);

  const remove = (ticket: Ticket) =>
    ask({
      title: `\u26d4\ufe0f ${t('support.deleteConfirm')}`,
      run: () => dispatch(deleteTicket(ticket.id)),
      after: () => {
        void reload();
        dispatch(setSnackbarMessage(t('support.deletedSuccess'), 'success'));
      },
    });

  const list = () => {
    if (loading || query.status !== status) return <Loader />;
    if (onRetry) return <ErrorState onRetry={onRetry} />;
    if (!rows.length) return <EmptyState title={t('support.noTickets')} />;
    return <TicketList tickets={rows} completed={status === 'completed'} onDelete={remove} />;
  };
  return (
    <>
      <Box
        sx={{
          display: 'flex',
          alignItems: 'center',
          justifyContent: 'space-between',
          mb: 2,
          // One line below the tabs and the pager.
          boxShadow: ({ palette }) => `inset 0 -1px ${palette.divider}`,
          '& .MuiTabs-root.MuiTabs-root': { boxShadow: 'none' },
        }}
      >
        <Tabs value={tab} onChange={(_, next: number) => setTab(next)} aria-label={t('support.tabsAria')}>
          {STATUSES.map((name) => (
            <Tab key={name} label={t(`support.${name}`)} />
          ))}
        </Tabs>
        {rows.length > 0 && (
          <CardPager
            label={`${t('support.page')} ${query.page + 1}`}
            page={query.page}
            pages={Math.ceil(total / PAGE_SIZE)}
            onPage={(page) => onQuery({ page })}
          />
        )}
      </Box>
      {list()}
      {dialog}
    </>
  );
};
