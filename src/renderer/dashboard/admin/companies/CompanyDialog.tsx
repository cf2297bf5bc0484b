import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import { useEffect, useState } from 'react';
import { z } from 'zod';
import {
  adminCreateCompany,
  adminEditACompany,
  adminGetACompany,
  adminGetUser,
  getAdminGetUsers,
} from '#renderer/dashboard/data/adminActions.ts';
import type { AdminAccount, Company } from '#renderer/dashboard/data/adminRecords.ts';
import { CompanyFields } from '#renderer/dashboard/people/company/CompanyFields.tsx';
import { companyForm, companyFormOf, EMPTY_COMPANY } from '#renderer/dashboard/people/company/companyForm.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import { FormDialog } from '#renderer/ui/form/FormDialog.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { NewerFields } from '#renderer/ui/form/NewerNotice.tsx';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useVersion } from '#renderer/ui/form/useVersion.ts';
import Loader from '#renderer/ui/Loader.tsx';
import type { Id } from '#shared/records.ts';
import { SearchPicker, useSearched } from '../frame/SearchPicker.tsx';

export interface CompanyFormData {
  updateCompanyTable(): unknown;
  /** The company that is changed; left out, a new one is made. */
  companyId?: Id;
}

const form = companyForm.extend({
  company_admin_user_id: z
    .union([z.number(), z.string()])
    .nullable()
    .refine((id): id is Id => id !== null, says('adminDashboard.companiesModal.companyUserAdminRequired')),
  status: z.enum(['active', 'inactive']),
});

const MOST_FOUND = 30;

interface Props extends CompanyFormData {
  company?: Company;
  administrator?: AdminAccount;
}

const Form = ({ company, administrator, updateCompanyTable }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const fields = useFields(
    form,
    {
      ...(company ? companyFormOf(company) : EMPTY_COMPANY),
      company_admin_user_id: company?.company_admin_user_id ?? null,
      status: company?.status ?? 'active',
    },
    'left',
  );
  const version = useVersion(company);
  const [chosen, setChosen] = useState<AdminAccount | null>(administrator ?? null);
  // Only users without a company can run this one, besides its present administrator.
  const found = useSearched<AdminAccount>(async (q) => {
    const reply = await dispatch(
      getAdminGetUsers({
        q,
        page: 0,
        pageSize: MOST_FOUND,
        orderBy: 'email',
        orderDirection: 'asc',
        isActive: true,
        noCompany: true,
        ...(company && { includeUserId: company.company_admin_user_id }),
      }),
    );
    return reply?.data.data;
  });
  const onlyWithoutCompany = t('adminDashboard.companiesModal.onlyWithoutCompany');
  const noAdministrator = fields.errors.company_admin_user_id;

  return (
    <FormDialog
      title={t(`adminDashboard.companies.${company ? 'editCompany' : 'createCompany'}`)}
      closeLabel={t('adminDashboard.companiesModal.closeCreateCompanyModalAria')}
      cancelLabel={t('common.close')}
      submitLabel={
        company ? t('adminDashboard.companies.editCompany') : t('adminDashboard.companiesModal.addCompany')
      }
      firstField="name"
      isDirty={fields.isDirty}
      width={720}
      onSubmit={fields.submit(async ({ status: _, company_admin_user_id, ...details }, changes) => {
        const reply = await (company
          ? version.save((seen) => dispatch(adminEditACompany(company.id, { ...changes, ...seen })))
          : dispatch(adminCreateCompany({ ...details, company_admin_user_id })));
        if (!reply) return undefined;
        if (company) {
          const text = t('adminDashboard.companiesModal.companyUpdatedSuccess');
          dispatch(setSnackbarMessage(text, 'success'));
        }
        updateCompanyTable();
        return reply;
      })}
    >
      {version.newer && <NewerFields newer={version.newer} values={fields.values} />}
      <Box sx={{ display: 'grid', gap: 2 }}>
        {company && (
          <FormField {...fields.field('status')} select label={t('adminDashboard.companies.status')}>
            <MenuItem value="active">{t('adminDashboard.companiesModal.active')}</MenuItem>
            <MenuItem value="inactive">{t('adminDashboard.companiesModal.inactive')}</MenuItem>
          </FormField>
        )}
        <CompanyFields form={fields} />
        <SearchPicker
          found={found}
          label={t('adminDashboard.companiesModal.selectCompanyAdminUser')}
          nameOf={({ email, fullName }) => `${email} - ${fullName}`}
          value={chosen}
          onChoose={(user) => {
            setChosen(user);
            fields.change({ company_admin_user_id: user?.id ?? null });
          }}
          error={noAdministrator && t(noAdministrator.key)}
          hint={onlyWithoutCompany}
          noneText={onlyWithoutCompany}
        />
      </Box>
    </FormDialog>
  );
};

/** Makes a company, or changes one that is loaded anew for it. */
const CompanyDialog = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const data = useShared((state) => state.modalReducer.data) as unknown as CompanyFormData;
  const { companyId } = data;
  const [loaded, setLoaded] = useState<Pick<Props, 'company' | 'administrator'> | 'failed' | null>(
    companyId ? null : {},
  );
  const [tries, setTries] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another try
  useEffect(() => {
    if (!companyId) return undefined;
    let isOpen = true;
    const load = async () => {
      const company = (await dispatch(adminGetACompany(companyId)))?.data.data as Company | undefined;
      const administrator =
        company && ((await dispatch(adminGetUser(company.company_admin_user_id)))?.data.data as AdminAccount);
      if (isOpen) setLoaded(company ? { company, ...(administrator && { administrator }) } : 'failed');
    };
    setLoaded(null);
    void load();
    return () => {
      isOpen = false;
    };
  }, [dispatch, companyId, tries]);

  if (loaded && loaded !== 'failed') return <Form {...data} {...loaded} />;
  return (
    <DialogFrame title={t('adminDashboard.companies.editCompany')} width={720}>
      {loaded ? <ErrorState onRetry={() => setTries((count) => count + 1)} /> : <Loader />}
    </DialogFrame>
  );
};

export default CompanyDialog;
