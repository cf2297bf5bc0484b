import { adminCreateUser } from '#renderer/dashboard/data/adminActions.ts';
import { NewUserForm } from '#renderer/dashboard/people/company/NewUserForm.tsx';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';

export interface CreateUserData {
  updateUsersTable(): unknown;
}

const CreateUserModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { updateUsersTable } = useShared((state) => state.modalReducer.data) as unknown as CreateUserData;
  return (
    <NewUserForm
      title={t('adminDashboard.users.createUser')}
      submitLabel={t('adminDashboard.users.addUser')}
      create={async (user) => {
        const reply = await dispatch(adminCreateUser(user));
        if (reply) updateUsersTable();
        return reply;
      }}
    />
  );
};

export default CreateUserModalWrapper;
