/** The fields of a company's record that people fill in, whoever edits it. */
import { z } from 'zod';
import { isEmailAddress } from '#renderer/dashboard/account/sign-in/emailAddress.ts';
import { says } from '#renderer/ui/form/fieldError.ts';

export const companyForm = z.object({
  name: z.string().min(1, says('company.nameRequired')),
  industry: z.string().min(1, says('company.industryRequired')),
  address: z.string().min(1, says('company.addressRequired')),
  phoneNumber: z.string().min(1, says('company.phoneNumberRequired')),
  email: z
    .string()
    .min(1, says('company.emailRequired'))
    .refine(isEmailAddress, says('company.enterValidEmail')),
  website_url: z.string().min(1, says('company.websiteUrlRequired')),
  description: z.string().min(1, says('company.descriptionRequired')),
});
export type CompanyForm = z.infer<typeof companyForm>;

export const EMPTY_COMPANY: CompanyForm = {
  name: '',
  industry: '',
  address: '',
  phoneNumber: '',
  email: '',
  website_url: '',
  description: '',
};

/** What the service has no value for is an empty field. */
export const companyFormOf = (company: { [Name in keyof CompanyForm]?: string | null }): CompanyForm => {
  const names = Object.keys(EMPTY_COMPANY) as (keyof CompanyForm)[];
  return Object.fromEntries(names.map((name) => [name, company[name] ?? ''])) as CompanyForm;
};
