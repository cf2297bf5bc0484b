import Box from '@mui/material/Box';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { PhoneField } from '#renderer/ui/form/PhoneField.tsx';
import type { useFields } from '#renderer/ui/form/useFields.ts';
import type { CompanyForm } from './companyForm.ts';

interface Props {
  /** What `useFields` answers; the form may have further fields of its own. */
  form: Pick<ReturnType<typeof useFields<CompanyForm, CompanyForm>>, 'field' | 'change'>;
  /** A company's own people can't rename it. */
  nameIsFixed?: boolean;
}

export const CompanyFields = ({ form: { field, change }, nameIsFixed = false }: Props) => {
  const t = useTranslate();
  const { onChange: _, ...phone } = field('phoneNumber');
  return (
    <Box
      sx={{
        display: 'grid',
        gridTemplateColumns: 'repeat(auto-fit, minmax(240px, 1fr))',
        columnGap: 2,
        '& > .wide': { gridColumn: '1 / -1' },
      }}
    >
      <FormField
        {...field('name')}
        label={t('company.companyName')}
        slotProps={{ input: { readOnly: nameIsFixed } }}
        {...(nameIsFixed && { sx: { '& input': { color: 'text.secondary' } } })}
      />
      <FormField {...field('industry')} label={t('company.companyIndustry')} />
      <FormField {...field('address')} label={t('company.companyAddress')} />
      <PhoneField
        {...phone}
        label={t('company.companyPhoneNumber')}
        onPhone={(phoneNumber) => change({ phoneNumber })}
      />
      <FormField {...field('email')} type="email" label={t('company.companyEmail')} />
      <FormField {...field('website_url')} label={t('company.companyWebsiteUrl')} />
      <FormField
        {...field('description')}
        className="wide"
        label={t('company.companyDescription')}
        multiline
        maxRows={6}
      />
    </Box>
  );
};
