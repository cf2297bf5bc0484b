import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';

const CompanyWrapper = () => {
  const t = useTranslate();
  return <PageHeader title={t('nav.company')} />;
};

export default CompanyWrapper;
