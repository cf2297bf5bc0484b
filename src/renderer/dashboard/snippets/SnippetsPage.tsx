import ArticleOutlined from '@mui/icons-material/ArticleOutlined';
import { useTranslate } from '../../foundation/translation.tsx';
import { EmptyState } from '../../ui/EmptyState.tsx';
import { PageHeader } from '../../ui/PageHeader.tsx';

const SnippetsPage = () => {
  const t = useTranslate();
  return (
    <>
      <PageHeader title={t('nav.myResources')} />
      <EmptyState icon={<ArticleOutlined />} title={t('common.noResourcesAvailable')} />
    </>
  );
};

export default SnippetsPage;
