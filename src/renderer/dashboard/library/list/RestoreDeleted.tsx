import Button from '@mui/material/Button';
import { useEffect } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { getDeletedResourcesCount } from '#renderer/snippets/resourceActions.ts';

/** In an empty library: the way back to what was deleted, if anything was. */
export const RestoreDeleted = ({ onOpen }: { onOpen(): void }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id ?? null);
  const count = useDashboard((state) => state.resourcesReducer.deletedResourcesCount);
  useEffect(
    () => void dispatch(getDeletedResourcesCount({ userId, destroy_time: true })),
    [dispatch, userId],
  );
  return count > 0 ? (
    <Button onClick={onOpen}>{t('manageResources.restoreDeletedResources', { count })}</Button>
  ) : null;
};
