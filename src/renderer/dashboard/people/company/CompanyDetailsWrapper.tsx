import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import type { Company } from '#renderer/dashboard/data/adminRecords.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { editOwnCompany } from '#renderer/foundation/actions/authActions.ts';
import { getCompanyCredits } from '#renderer/foundation/actions/creditActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale, useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import { NewerFields } from '#renderer/ui/form/NewerNotice.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { useVersion } from '#renderer/ui/form/useVersion.ts';
import Loader from '#renderer/ui/Loader.tsx';
import { CompanyFields } from './CompanyFields.tsx';
import { type CompanyForm, companyForm, companyFormOf } from './companyForm.ts';

const Balance = ({ label, value, loading }: { label: string; value: number; loading: boolean }) => {
  const { number } = useLocale();
  const text = number(value);
  return (
    <Box
      sx={{
        // The numbers stand side by side, however many lines their labels take.
        display: 'flex',
        flexDirection: 'column',
        justifyContent: 'space-between',
        flex: '1 1 200px',
        border: 1,
        borderColor: 'divider',
        borderRadius: '12px',
        px: 2,
        py: 1.5,
      }}
    >
      <Typography variant="body2" color="textSecondary">
        {label}
      </Typography>
      <Typography variant={text.length > 7 ? 'h6' : 'h5'} component="strong">
        {loading ? <CircularProgress size="1.7rem" /> : text}
      </Typography>
    </Box>
  );
};

const Balances = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const companyId = useShared((state) => companyIdOf(state.usersReducer.user));
  const { companyCredits, companyCreditsLoader } = useDashboard((state) => state.creditsReducer);
  useEffect(() => {
    if (companyId) void dispatch(getCompanyCredits(companyId));
  }, [dispatch, companyId]);
  const own = companyCredits?.companyId === String(companyId) ? companyCredits : null;
  const loading = companyCreditsLoader && !own;
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 2, maxWidth: 560 }}>
      <Balance label={t('company.companyCreditsLeft')} value={own?.aiCredits ?? 0} loading={loading} />
      <Balance label={t('companySpeech.balanceLabel')} value={own?.aiSpeechCredits ?? 0} loading={loading} />
    </Box>
  );
};

const DetailsForm = ({ company, onReload }: { company: Company; onReload(): unknown }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const form = useFields(companyForm, companyFormOf(company), 'left');
  const version = useVersion(company, form.isDirty);
  const guard = useLeaveGuard(form.isDirty);
  const save = async (_: CompanyForm, changes: Partial<CompanyForm>) => {
    const reply = await version.save((seen) => dispatch(editOwnCompany(company.id, { ...changes, ...seen })));
    if (!reply) return undefined;
    await onReload();
    dispatch(setSnackbarMessage(t('company.detailsUpdated'), 'success'));
    return reply;
  };
  return (
    <Box component="form" noValidate {...guard.form(form.submit(save))} sx={{ pt: 1, pb: 2 }}>
      {version.newer && <NewerFields newer={version.newer} values={form.values} />}
      <CompanyFields form={form} nameIsFixed />
      <AppButton type="submit" className="main-btn-primary" busy={form.busy}>
        {t('company.saveCompanyDetails')}
      </AppButton>
    </Box>
  );
};

interface Props {
  /** Undefined while it loads, null when it could not be read. */
  company: Company | null | undefined;
  onReload(): unknown;
  onDelete(): void;
}

/** For the company's administrator alone. */
export const CompanyDetailsWrapper = ({ company, onReload, onDelete }: Props) => {
  const t = useTranslate();
  return (
    <Box sx={{ display: 'grid', gap: 3, maxWidth: 1160, pb: 4 }}>
      <Balances />
      {company === undefined && <Loader />}
      {company === null && <ErrorState onRetry={() => void onReload()} />}
      {company && (
        <Box
          sx={{
            display: 'grid',
            gap: 3,
            alignItems: 'start',
            '@media (min-width: 1200px)': { gridTemplateColumns: 'minmax(0, 2fr) minmax(260px, 1fr)' },
          }}
        >
          <SettingsSection title={t('company.companyDetails')}>
            <DetailsForm key={company.id} company={company} onReload={onReload} />
          </SettingsSection>
          <SettingsSection
            title={t('company.deleteCompanySection')}
            lead={t('company.deleteCompanyWarning')}
            dangerous
          >
            <Box sx={{ py: 1 }}>
              <AppButton className="main-btn-error" onClick={onDelete}>
                {t('company.deleteCompany')}
              </AppButton>
            </Box>
          </SettingsSection>
        </Box>
      )}
    </Box>
  );
};
