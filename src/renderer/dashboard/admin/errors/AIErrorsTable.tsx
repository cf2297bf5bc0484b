import { adminGetAIErrors } from '#renderer/dashboard/data/adminActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { AIErrorList } from './AIErrorList.tsx';

/** Every run of an AI feature that failed. */
const AIErrorsTable = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  return (
    <>
      <PageHeader title={t('adminDashboard.tabAIErrors')} />
      <AIErrorList
        label={t('adminDashboard.tabAIErrors')}
        searchLabel={t('adminDashboard.aiErrors.searchMessage')}
        load={(query) => dispatch(adminGetAIErrors(query))}
      />
    </>
  );
};

export default AIErrorsTable;
