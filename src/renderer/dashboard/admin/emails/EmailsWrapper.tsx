import Add from '@mui/icons-material/Add';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { type EmailTemplate, getEmailsData } from '#renderer/dashboard/data/emailActions.ts';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { CardGrid } from '#renderer/ui/CardGrid.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import Loader from '#renderer/ui/Loader.tsx';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { CardListBar } from '../changelogs/CardListBar.tsx';
import type { EmailDialogData } from './EmailModalWrapper.tsx';

const EmailModalWrapper = lazyComponent(
  async () => (await import('#renderer/dashboard/admin/emails/EmailModalWrapper.tsx')).EmailModalWrapper,
);

const EmailItemWrapper = ({ email, onOpen }: { email: EmailTemplate; onOpen(): void }) => {
  const t = useTranslate();
  return (
    <Box
      component="li"
      onClick={onOpen}
      sx={{
        display: 'grid',
        gap: 1,
        alignContent: 'space-between',
        p: 2,
        border: 1,
        borderColor: 'divider',
        borderRadius: '16px',
        cursor: 'pointer',
        '&:hover': { borderColor: 'primary.main' },
      }}
    >
      <Typography variant="h6" component="h2" sx={{ overflowWrap: 'anywhere' }}>
        {email.name || '-'}
      </Typography>
      <Box
        sx={{
          display: 'flex',
          flexWrap: 'wrap',
          alignItems: 'center',
          justifyContent: 'space-between',
          gap: 1,
        }}
      >
        <Typography variant="caption" color="textSecondary">
          {t('emailItem.creationDate')} {formatDateTime(email.createdAt)}
        </Typography>
        <AppButton className="main-btn-secondary" aria-label={`${t('emailItem.review')}: ${email.name}`}>
          {t('emailItem.review')}
        </AppButton>
      </Box>
    </Box>
  );
};

/** Mails that administrators keep ready for many. */
const EmailsWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { table, reload } = useServerTable<EmailTemplate>({
    first: { orderBy: 'created_at', orderDirection: 'desc', pageSize: 9 },
    load: (query) => dispatch(getEmailsData({ ...query, page: query.page + 1 })),
  });
  const { rows, loading, query, onQuery, onRetry } = table;

  const open = (email?: EmailTemplate) => {
    const data: EmailDialogData = {
      ...(email && { email }),
      getEmails: reload,
      setPageNumber: (page) => onQuery({ page: page - 1 }),
      pageNumber: query.page + 1,
    };
    void dispatch(toggleGlobalModal({ opened: true, component: EmailModalWrapper, data: { ...data } }));
  };

  return (
    <>
      <PageHeader
        title={t('adminDashboard.tabEmails')}
        actions={
          <AppButton className="main-btn-primary" icon={<Add />} onClick={() => open()}>
            {t('adminDashboard.emails.createEmail')}
          </AppButton>
        }
      />
      <CardListBar group="emails" searchLabel={t('adminDashboard.emails.searchByName')} table={table} />
      {loading && !rows.length ? (
        <Loader />
      ) : rows.length && !onRetry ? (
        <CardGrid>
          {rows.map((email) => (
            <EmailItemWrapper key={email.id} email={email} onOpen={() => open(email)} />
          ))}
        </CardGrid>
      ) : (
        <EmptyState title={t('adminDashboard.emails.noEmailsAvailable')} />
      )}
    </>
  );
};

export default EmailsWrapper;
