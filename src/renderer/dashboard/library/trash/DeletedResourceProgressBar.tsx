import Typography from '@mui/material/Typography';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { LimitBar } from '#renderer/ui/QuantityProgressBar.tsx';

/** How full the user's own trash is. */
export const DeletedResourceProgressBar = ({ limit }: { limit: number }) => {
  const { t, number } = useLocale();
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
      {number(count)} {t('progressBar.of')} {limit ? number(limit) : '—'} {t('progressBar.deletedResources')}
    </LimitBar>
  );
};
