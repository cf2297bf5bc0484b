import { getAdminGetUsers } from '#renderer/dashboard/data/adminActions.ts';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';

/** All accounts, or those that are suspended. */
export const useUsersTable = (suspended: boolean) => {
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  return useServerTable<AdminAccount>({
    first: { orderBy: 'created_at', orderDirection: 'desc' },
    load: (query) =>
      dispatch(
        getAdminGetUsers({
          ...query,
          ...(userId !== undefined && { userId }),
          ...(suspended && { destroy_time: true }),
        }),
      ),
  });
};
