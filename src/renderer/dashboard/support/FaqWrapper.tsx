import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';

const FaqWrapper = () => {
  const t = useTranslate();
  return <PageHeader title={t('faq.title')} />;
};

export default FaqWrapper;
