import type { Company } from '#renderer/dashboard/data/adminRecords.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';

/** Says what goes with a company, for the question before it is deleted. */
export const useCompanyContents = () => {
  const { t, number } = useLocale();
  return (company: Pick<Company, 'name' | 'contents'> | null | undefined): string => {
    if (!company?.contents) return company?.name ?? '';
    const { people, teams, snippets } = company.contents;
    const counts = { people: number(people), teams: number(teams), snippets: number(snippets) };
    return `${company.name}\n${t('company.goesWithIt', counts)}`;
  };
};
