import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import { useRef, useState } from 'react';
import type { AdminAccount, Company } from '#renderer/dashboard/data/adminRecords.ts';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { apiClient, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { SearchPicker, useSearched } from '../frame/SearchPicker.tsx';
import { reasonOf } from '../maintenance/useAlerts.tsx';

interface Props {
  user: AdminAccount;
  onAssigned(): unknown;
}

const nameWithId = ({ id, name }: Pick<Company, 'id' | 'name'>) => `${name} (#${id})`;

const AssignDialog = ({ user, onAssigned, onClose }: Props & { onClose(): void }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [company, setCompany] = useState<Company | null>(null);
  const [error, setError] = useState('');
  const [sending, setSending] = useState(false);
  const isSending = useRef(false);
  const found = useSearched<Company>(
    async (q) => {
      const query = { q, pageSize: 30, page: 0, orderBy: 'name', orderDirection: 'asc' };
      const { data } = await apiClient.get<Wrapped<Company[]>>('/secured/companies', query);
      setError('');
      return data.data;
    },
    (failure) => setError(reasonOf(failure, t('adminDashboard.assignCompany.loadFailed'))),
  );

  const assign = async () => {
    if (!company || isSending.current) return;
    isSending.current = true;
    setSending(true);
    setError('');
    try {
      await apiClient.post(`/secured/admin/users/${user.id}/company`, { companyId: company.id });
      onClose();
      dispatch(setSnackbarMessage(t('adminDashboard.assignCompany.success'), 'success'));
      onAssigned();
    } catch (failure) {
      setError(reasonOf(failure, t('adminDashboard.assignCompany.failed')));
    }
    isSending.current = false;
    setSending(false);
  };

  return (
    <Dialog open fullWidth maxWidth="sm" onClose={() => !sending && onClose()}>
      <DialogTitle>{t('adminDashboard.assignCompany.assign')}</DialogTitle>
      <DialogContent sx={{ display: 'grid', gap: 2 }}>
        <DialogContentText sx={{ overflowWrap: 'anywhere' }}>
          {t('adminDashboard.assignCompany.description', { email: user.email ?? '' })}
        </DialogContentText>
        <SearchPicker<Company>
          found={found}
          label={t('adminDashboard.assignCompany.search')}
          noneText={t('adminDashboard.assignCompany.noCompanies')}
          nameOf={nameWithId}
          mayChoose={({ status }) => status === 'active'}
          value={company}
          onChoose={setCompany}
          disabled={sending}
          autoFocus
        />
        {error && <Alert severity="error">{error}</Alert>}
      </DialogContent>
      <DialogActions>
        <AppButton className="main-btn-secondary" disabled={sending} onClick={onClose}>
          {t('common.cancel')}
        </AppButton>
        <AppButton
          className="main-btn-primary"
          disabled={!company || sending || found.searching}
          onClick={() => void assign()}
        >
          {t(`adminDashboard.assignCompany.${sending ? 'assigning' : 'assign'}`)}
        </AppButton>
      </DialogActions>
    </Dialog>
  );
};

/** Which company pays for the user. Nobody is moved out of one here. */
export const AssignCompanyPanel = ({ user, onAssigned }: Props) => {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  const caption = t('adminDashboard.assignCompany.company');
  const companyId = companyIdOf(user);
  return (
    <SettingsSection title={caption}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5, py: 1.5 }}>
        <Box sx={{ flex: '1 1 140px', minWidth: 0, overflowWrap: 'anywhere' }}>
          {companyId
            ? nameWithId({ id: companyId, name: user.company?.name || caption })
            : t('adminDashboard.assignCompany.none')}
          {companyId && (
            <Box sx={{ color: 'text.secondary' }}>{t('adminDashboard.assignCompany.alreadyAssigned')}</Box>
          )}
        </Box>
        {!companyId && (
          <AppButton className="main-btn-secondary" disabled={!user.id} onClick={() => setOpen(true)}>
            {t('adminDashboard.assignCompany.assign')}
          </AppButton>
        )}
      </Box>
      {open && <AssignDialog user={user} onAssigned={onAssigned} onClose={() => setOpen(false)} />}
    </SettingsSection>
  );
};
