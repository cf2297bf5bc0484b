import Box from '@mui/material/Box';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { type FormEvent, useState } from 'react';
import { useNavigate } from 'react-router';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { useSaveSetting } from './useSaveSetting.ts';

const DeleteUserModalWrapper = lazyComponent(
  async () => (await import('./DeleteUserModalWrapper.tsx')).default,
);

const NameForm = () => {
  const t = useTranslate();
  const save = useSaveSetting();
  const stored = useShared((state) => state.usersReducer.user?.fullName ?? '');
  const [typed, setTyped] = useState<string | null>(null);
  const name = typed ?? stored;
  const [saving, setSaving] = useState(false);
  const changed = name.trim() !== stored && name.trim() !== '';
  const guard = useLeaveGuard(changed);
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!changed || saving) return false;
    setSaving(true);
    const fullName = name.trim();
    const isSaved = Boolean(await save({ fullName }, 'profile.userProfileUpdated'));
    if (isSaved) {
      authService.setLocalStorageItem('fullName', fullName);
      // Unless more was typed meanwhile.
      setTyped((now) => (now === typed ? null : now));
    }
    setSaving(false);
    return isSaved;
  };
  return (
    <Box component="form" {...guard.form(submit)} sx={{ py: 1.5 }}>
      <TextField
        id="full-name"
        label={t('profile.fullName')}
        value={name}
        onChange={({ target }) => setTyped(target.value)}
        fullWidth
        slotProps={{ htmlInput: { maxLength: 1000, autoComplete: 'name', dir: 'auto' } }}
      />
      {changed && (
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 2, mt: 1.5 }}>
          <Typography role="status" color="textSecondary" sx={{ flex: 1 }}>
            {t('profile.unsavedChanges')}
          </Typography>
          <AppButton type="submit" className="main-btn-primary" busy={saving}>
            {t('profile.saveSettings')}
          </AppButton>
        </Box>
      )}
    </Box>
  );
};

export const AccountSettings = () => {
  const t = useTranslate();
  const navigate = useNavigate();
  const dispatch = useAppDispatch();
  const email = useShared((state) => state.usersReducer.user?.email ?? '');
  const askToDelete = () =>
    void dispatch(toggleGlobalModal({ opened: true, component: DeleteUserModalWrapper }));
  return (
    <>
      <SettingsSection title={t('profile.aboutYou')} lead={t('profile.yourEmailIs', { email })}>
        <NameForm />
        <Box sx={{ py: 1.5 }}>
          <AppButton className="main-btn-secondary" onClick={() => void navigate('/change-password')}>
            {t('profile.changeYourPassword')}
          </AppButton>
        </Box>
      </SettingsSection>
      <SettingsSection title={t('profile.deleteAccount')} lead={t('profile.deleteAccountWarning')} dangerous>
        <Box sx={{ py: 1.5 }}>
          <AppButton className="main-btn-error" onClick={askToDelete}>
            {t('profile.deleteAccountButton')}
          </AppButton>
        </Box>
      </SettingsSection>
    </>
  );
};
