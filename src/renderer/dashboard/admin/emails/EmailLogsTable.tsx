import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import TextField from '@mui/material/TextField';
import type { GridColDef } from '@mui/x-data-grid';
import { type FormEvent, useMemo, useState } from 'react';
import { adminGetEmailLogs } from '#renderer/dashboard/data/adminActions.ts';
import type { EmailLog } from '#renderer/dashboard/data/adminRecords.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import { BoldCell } from '#renderer/ui/table/BoldCell.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { AdminTable } from '../frame/AdminTable.tsx';
import { MailBodyDialog } from './MailBodyDialog.tsx';

const texts = 'adminDashboard.emailLogs';

/** Every mail that the service has sent, or could not send. */
const EmailLogsTable = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [typed, setTyped] = useState('');
  const [shown, setShown] = useState<EmailLog | null>(null);
  const { table } = useServerTable<EmailLog>({
    first: { orderBy: 'created_at', orderDirection: 'desc' },
    load: (query) => dispatch(adminGetEmailLogs({ ...query, destroy_time: true })),
  });
  const { query, onQuery } = table;
  const search = (text: string) => {
    setTyped(text);
    onQuery({ q: text.trim() });
  };

  const columns = useMemo((): GridColDef<EmailLog>[] => {
    const or = (text: string | null | undefined) => text || '-';
    return [
      {
        field: 'recipient',
        headerName: t(`${texts}.recipient`),
        width: 240,
        renderCell: ({ value }) => <BoldCell>{value}</BoldCell>,
      },
      { field: 'type', headerName: t(`${texts}.type`), width: 130, valueFormatter: or },
      { field: 'subject', headerName: t(`${texts}.subject`), width: 240, valueFormatter: or },
      {
        field: 'status',
        headerName: t(`${texts}.status`),
        width: 100,
        renderCell: ({ value }) => (
          <Chip size="small" label={value || 'sent'} color={value === 'failed' ? 'error' : 'success'} />
        ),
      },
      {
        field: 'ses_message_id',
        headerName: t(`${texts}.messageId`),
        width: 180,
        renderCell: ({ value }) => <code>{or(value)}</code>,
      },
      {
        field: 'error',
        headerName: t(`${texts}.error`),
        width: 200,
        renderCell: ({ value }) =>
          value ? (
            <Box component="span" sx={{ color: 'error.main' }}>
              {value}
            </Box>
          ) : (
            '-'
          ),
      },
      {
        field: 'content',
        headerName: t(`${texts}.content`),
        width: 100,
        sortable: false,
        renderCell: ({ row }) => (
          <AppButton className="main-btn-size-small" onClick={() => setShown(row)}>
            {t(`${texts}.view`)}
          </AppButton>
        ),
      },
      {
        field: 'created_at',
        headerName: t(`${texts}.creationDate`),
        width: 190,
        renderCell: ({ row }) => <BoldCell>{formatDateTime(row.createdAt)}</BoldCell>,
      },
    ];
  }, [t]);

  return (
    <>
      <AdminTable
        title={t('adminDashboard.tabEmailLogs')}
        table={table}
        columns={columns}
        nameField="recipient"
        buttons={
          <Box
            component="form"
            role="search"
            onSubmit={(event: FormEvent) => {
              event.preventDefault();
              search(typed);
            }}
            sx={{ display: 'flex', flexWrap: 'wrap', gap: 1.5 }}
          >
            <TextField
              value={typed}
              onChange={({ target }) => setTyped(target.value)}
              placeholder={t(`${texts}.searchPlaceholder`)}
              slotProps={{ htmlInput: { 'aria-label': t(`${texts}.searchPlaceholder`) } }}
              sx={{ width: 220 }}
            />
            <AppButton type="submit" className="main-btn-primary">
              {t(`${texts}.search`)}
            </AppButton>
            {query.q && (
              <AppButton className="main-btn-secondary" onClick={() => search('')}>
                {t(`${texts}.clearSearch`)}
              </AppButton>
            )}
          </Box>
        }
      />
      {shown && <MailBodyDialog mail={shown} onClose={() => setShown(null)} />}
    </>
  );
};

export default EmailLogsTable;
