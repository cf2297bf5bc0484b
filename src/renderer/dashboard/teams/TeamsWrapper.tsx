import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';

const TeamsWrapper = () => {
  const t = useTranslate();
  return <PageHeader title={t('nav.myTeams')} />;
};

export default TeamsWrapper;
