import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';

const CustomerSupportWrapper = () => {
  const t = useTranslate();
  return <PageHeader title={t('nav.help')} />;
};

export default CustomerSupportWrapper;
