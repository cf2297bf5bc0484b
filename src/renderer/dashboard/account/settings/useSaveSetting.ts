import { useCallback } from 'react';
import type { UserAccount } from '#renderer/foundation/account.ts';
import { getUser, updateUserProperty } from '#renderer/foundation/actions/authActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { TextKey } from '#shared/translationTable.ts';

/** Saves some fields of the account at once and says how it went. Answers whether the server has them. */
export const useSaveSetting = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  return useCallback(
    async (change: Partial<UserAccount>, success: TextKey = 'profile.autosaveSaved'): Promise<boolean> => {
      const reply = userId ? await dispatch(updateUserProperty(userId, change)) : undefined;
      const isSaved = reply?.status === 200;
      dispatch(
        isSaved
          ? setSnackbarMessage(t(success), 'success')
          : setSnackbarMessage(t('profile.autosaveFailed'), 'error'),
      );
      // The store takes only some fields from such an answer.
      if (isSaved && userId) await dispatch(getUser(userId)).catch(() => undefined);
      return isSaved;
    },
    [dispatch, t, userId],
  );
};
