import Autocomplete, { createFilterOptions } from '@mui/material/Autocomplete';
import TextField from '@mui/material/TextField';
import { useEffect } from 'react';
import { getAdminGetUsers } from '#renderer/dashboard/data/adminActions.ts';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { rowsOfPage, useAdmin } from '#renderer/dashboard/data/adminStore.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SwitchRow } from '#renderer/ui/form/SettingsRow.tsx';
import Loader from '#renderer/ui/Loader.tsx';

interface Props {
  sendToAllUsers: boolean;
  setSendToAllUsers(all: boolean): void;
  setSelectedUsersEmails(emails: string[]): void;
  sendToAllUsersLabel?: string;
}

/** There may be thousands; whoever is not shown is found by typing. */
const someOf = createFilterOptions<AdminAccount>({ limit: 100 });

/** Whom a mail goes to: everybody who accepts mails, or some of them. */
export const EmailUsersSelectorWrapper = ({
  sendToAllUsers = true,
  setSendToAllUsers,
  setSelectedUsersEmails,
  sendToAllUsersLabel = 'Send To All Users',
}: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const users = useAdmin((state) => state.users);
  const loading = useAdmin((state) => state.usersLoader);
  useEffect(() => {
    if (!sendToAllUsers) void dispatch(getAdminGetUsers({ isActive: true, emailSubscribe: true }));
  }, [dispatch, sendToAllUsers]);

  return (
    <>
      <SwitchRow
        label={sendToAllUsersLabel}
        ariaLabel={t('adminDashboard.enableNotificationsAria')}
        checked={sendToAllUsers}
        onChange={setSendToAllUsers}
      />
      {!sendToAllUsers &&
        (loading ? (
          <Loader padding="1rem" />
        ) : (
          <Autocomplete
            multiple
            disableCloseOnSelect
            options={rowsOfPage(users)}
            filterOptions={someOf}
            getOptionLabel={({ email, fullName }) => `${email} - ${fullName}`}
            getOptionKey={({ id }) => id}
            isOptionEqualToValue={({ id }, chosen) => id === chosen.id}
            onChange={(_, chosen) => setSelectedUsersEmails(chosen.map(({ email }) => email ?? ''))}
            renderInput={(params) => (
              <TextField
                {...params}
                label={t('adminDashboard.selectUsers')}
                placeholder={t('adminDashboard.selectUsers')}
              />
            )}
          />
        ))}
    </>
  );
};
