import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import DeleteSweepOutlined from '@mui/icons-material/DeleteSweepOutlined';
import Box from '@mui/material/Box';
import type { GridColDef } from '@mui/x-data-grid';
import { useMemo, useState } from 'react';
import {
  adminDeleteAllErrorMessages,
  adminDeleteErrorMessage,
  adminDeleteErrorMessagesBulk,
  adminGetErrorMessages,
} from '#renderer/dashboard/data/adminActions.ts';
import type { ErrorMessage } from '#renderer/dashboard/data/adminRecords.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import HoverInfoPopup from '#renderer/ui/HoverInfoPopup.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import type { Id } from '#shared/records.ts';
import { AdminTable } from '../frame/AdminTable.tsx';

const texts = 'adminDashboard.errorMessages';

/** In the row one line, under the pointer all of it. */
const ReportedError = ({ value }: { value?: unknown }) => (
  <Box sx={{ width: '100%', '& > *': { minWidth: 0 } }}>
    <HoverInfoPopup>
      <Box
        component="pre"
        sx={{
          m: 0,
          font: 'inherit',
          fontWeight: 700,
          maxHeight: 400,
          overflow: 'auto',
          whiteSpace: 'pre-wrap',
          '.MuiDataGrid-cell &': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
        }}
      >
        {JSON.stringify(value, null, 2)}
      </Box>
    </HoverInfoPopup>
  </Box>
);

/** What went wrong in the windows of users who agreed to tell. */
const ErrorMessagesTable = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [ask, dialog] = useConfirm();
  const [selected, setSelected] = useState<ReadonlySet<Id>>(new Set());
  const { table, reload } = useServerTable<ErrorMessage>({
    first: { orderBy: 'created_at', orderDirection: 'desc' },
    load: ({ q: _, ...query }) => dispatch(adminGetErrorMessages({ ...query, destroy_time: true })),
  });
  const columns = useMemo(
    (): GridColDef<ErrorMessage>[] => [
      { field: 'user_id', headerName: t(`${texts}.userId`), width: 100 },
      {
        field: 'value',
        headerName: t(`${texts}.errorMessage`),
        flex: 1,
        minWidth: 320,
        sortable: false,
        renderCell: ReportedError,
      },
      {
        ...dateColumn('created_at', t(`${texts}.creationDate`)),
        valueGetter: (_, { createdAt }) => createdAt,
      },
      { ...dateColumn('updated_at', t(`${texts}.updatedAt`)), valueGetter: (_, { updatedAt }) => updatedAt },
    ],
    [t],
  );
  const afterMany = () => {
    setSelected(new Set());
    void reload();
  };
  const count = selected.size;

  return (
    <>
      <AdminTable
        title={t('adminDashboard.tabErrorMessages')}
        table={table}
        columns={columns}
        deletion={{
          question: t(`${texts}.deleteErrorMessageConfirm`),
          nameOf: ({ id }) => id,
          run: async ({ id }) => {
            if (await dispatch(adminDeleteErrorMessage(id)))
              setSelected((ids) => new Set([...ids].filter((other) => other !== id)));
          },
          reload,
        }}
        nameField="user_id"
        more={{ selected, onSelect: setSelected }}
        buttons={
          <>
            {count > 0 && (
              <AppButton
                className="main-btn-error"
                icon={<DeleteOutlined />}
                onClick={() =>
                  ask({
                    title: `⛔️ ${t(`${texts}.deleteSelectedConfirm`, { count })}`,
                    run: () => adminDeleteErrorMessagesBulk([...selected]),
                    after: afterMany,
                  })
                }
              >
                {t(`${texts}.clearSelected`, { count })}
              </AppButton>
            )}
            <AppButton
              className="main-btn-error"
              icon={<DeleteSweepOutlined />}
              onClick={() =>
                ask({
                  title: `⛔️ ${t(`${texts}.deleteAllConfirm`)}`,
                  run: adminDeleteAllErrorMessages,
                  after: afterMany,
                })
              }
            >
              {t(`${texts}.clearAll`)}
            </AppButton>
          </>
        }
      />
      {dialog}
    </>
  );
};

export default ErrorMessagesTable;
