import Typography from '@mui/material/Typography';
import { useDashboard } from '#renderer/dashboard/stores.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { LimitBar } from '#renderer/ui/QuantityProgressBar.tsx';

/** How full the user's own trash is. */
export const DeletedResourceProgressBar = ({ limit }: { limit: number }) => {
  const t = useTranslate();
  const { deletedResourcesCount, deletedResourcesCountLoader } = useDashboard(
    (state) => state.resourcesReducer,
  );
  const count = deletedResourcesCount || 0;
  return (
    <LimitBar
      className="DeletedResourceProgressBar"
      loading={deletedResourcesCountLoader}
      value={count}
      max={limit}
    >
      <Typography>{t('progressBar.sayGoodbye')}</Typography>
      {count.toLocaleString('en-US')} {t('progressBar.of')} {limit ? limit.toLocaleString('en-US') : ' N/A'}{' '}
      {t('progressBar.deletedResources')}
    </LimitBar>
  );
};
