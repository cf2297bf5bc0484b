import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';

const AdminDashboardWrapper = () => {
  const t = useTranslate();
  return <PageHeader title={t('nav.adminDashboard')} />;
};

export default AdminDashboardWrapper;
