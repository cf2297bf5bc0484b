import Add from '@mui/icons-material/Add';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Box from '@mui/material/Box';
import type { GridColDef } from '@mui/x-data-grid';
import { useMemo } from 'react';
import { adminDeleteTrigger, adminGetTriggers } from '#renderer/dashboard/data/adminActions.ts';
import type { AdminTrigger } from '#renderer/dashboard/data/adminRecords.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { Segments } from '#renderer/ui/form/Segments.tsx';
import { dateColumn } from '#renderer/ui/table/dateColumn.ts';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { AdminTable } from '../frame/AdminTable.tsx';
import { openTriggerForm } from './openTriggerForm.ts';

/** The hotkeys from which users choose theirs. */
const AdminTriggersComponentWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { table, reload } = useServerTable<AdminTrigger, { type: AdminTrigger['type'] }>({
    first: { orderBy: 'createdAt', orderDirection: 'desc', pageSize: 50, type: 'hotkey' },
    load: (query) => dispatch(adminGetTriggers(query)),
  });
  const columns = useMemo(
    (): GridColDef<AdminTrigger>[] => [
      {
        field: 'type',
        headerName: t('adminDashboard.adminTriggers.type'),
        width: 190,
        valueFormatter: (type: AdminTrigger['type']) =>
          t(`adminDashboard.adminTriggers.${type === 'hotkey' ? 'hotkey' : 'previewResourceHotkey'}`),
      },
      { field: 'name', headerName: t('adminDashboard.adminTriggers.name'), width: 240 },
      { field: 'hotkey', headerName: t('adminDashboard.adminTriggers.hotkey'), width: 240 },
      dateColumn('createdAt', t('adminDashboard.adminTriggers.createdAt')),
    ],
    [t],
  );
  return (
    <AdminTable
      title={t('adminDashboard.tabTriggers')}
      searchLabel={t('adminDashboard.adminTriggers.searchByNameOrKey')}
      buttons={
        <AppButton
          className="main-btn-primary"
          icon={<Add />}
          onClick={() => dispatch(openTriggerForm({ reload }))}
        >
          {t('adminDashboard.adminTriggers.createTrigger')}
        </AppButton>
      }
      filters={
        <Box sx={{ mb: 2 }}>
          <Segments
            label={t('adminDashboard.adminTriggers.type')}
            selected={table.query.type}
            onChoose={(type) => table.onQuery({ type })}
            segments={[
              { value: 'hotkey', name: t('adminDashboard.adminTriggers.hotkeys') },
              {
                value: 'preview-resource-hotkey',
                name: t('adminDashboard.adminTriggers.previewResourceHotkey'),
              },
            ]}
          />
        </Box>
      }
      table={table}
      columns={columns}
      deletion={{
        question: t('adminDashboard.adminTriggers.deleteTriggerConfirm'),
        nameOf: ({ name }) => name,
        run: ({ id }) => dispatch(adminDeleteTrigger(id)),
        reload,
      }}
      nameField="name"
      actions={(trigger) => (
        <RowAction
          label={t('adminDashboard.adminTriggers.editTrigger')}
          of={trigger.name}
          onPress={() => dispatch(openTriggerForm({ reload, triggerToEdit: trigger }))}
        >
          <EditOutlined />
        </RowAction>
      )}
    />
  );
};

export default AdminTriggersComponentWrapper;
