import type { UserAccount } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import type { Severity } from '#renderer/foundation/slices/snackbarReducer.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { activeLocale } from '#renderer/foundation/translation.tsx';
import type { Id } from '#shared/records.ts';
import { staticT } from '#shared/translate.ts';
import type { TextKey, TextValues } from '#shared/translationTable.ts';

/** Account, screen and language of this moment: an event may come hours after the stream was opened. */
export const present = (store: WindowStore) => ({
  user: (): (UserAccount & { id: Id }) | undefined => {
    const { user } = store.getState().usersReducer;
    return user?.id ? { ...user, id: user.id } : undefined;
  },
  route: (): string => window.location.hash.replace(/^#/, ''),
  say: (type: Severity, key: TextKey, values?: TextValues): void => {
    store.dispatch(setSnackbarMessage(staticT(activeLocale(store.getState()), key, values), type));
  },
});
