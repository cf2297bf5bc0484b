import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';

const ChangelogsWrapper = () => {
  const t = useTranslate();
  return <PageHeader title={t('changelogs.title')} />;
};

export default ChangelogsWrapper;
