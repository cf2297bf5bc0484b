import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import ErrorOutlined from '@mui/icons-material/ErrorOutlined';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import { adminGetResourcesExecutionCount } from '#renderer/dashboard/data/adminActions.ts';
import { useAdmin } from '#renderer/dashboard/data/adminStore.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { FigureCard } from '../figures/FigureCard.tsx';
import { ShareBar } from '../figures/ShareBar.tsx';

const GROUPS = ['personal', 'company'] as const;

/** How often snippets were inserted, and how often that failed, by who pays. */
const ResourceExecutionCountPanel = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const counts = useAdmin((state) => state.resourceExecutionCount);
  const isLoading = useAdmin((state) => state.resourceExecutionCountLoader);
  useEffect(() => void dispatch(adminGetResourcesExecutionCount()), [dispatch]);

  return (
    <>
      <PageHeader title={t('adminDashboard.resourceExecutionCount.title')} />
      {isLoading ? (
        <Loader />
      ) : (
        <>
          <Typography variant="h6" component="h2" sx={{ mb: 1.5 }}>
            {t('adminDashboard.resourceExecutionCount.simpleResource')}
          </Typography>
          <Box
            sx={{
              display: 'grid',
              gap: 1.5,
              gridTemplateColumns: 'repeat(auto-fit, minmax(min(280px, 100%), 1fr))',
              '& p': { display: 'flex', alignItems: 'center', gap: 1, my: 1 },
            }}
          >
            {GROUPS.map((group) => {
              const { totalResourcesSuccess: success, totalResourcesError: failed } = counts?.[group] ?? {};
              const all = Number(success ?? 0) + Number(failed ?? 0);
              return (
                <FigureCard key={group} title={t(`companySpeech.${group}`)}>
                  <p>
                    <CheckCircleOutlined color="success" aria-hidden />
                    {t('adminDashboard.resourceExecutionCount.executionsSuccess', { count: success ?? '' })}
                  </p>
                  <p>
                    <ErrorOutlined color="error" aria-hidden />
                    {t('adminDashboard.resourceExecutionCount.executionsError', { count: failed ?? '' })}
                  </p>
                  <ShareBar value={Number(success ?? 0)} max={all} colour="success.main" />
                </FigureCard>
              );
            })}
          </Box>
        </>
      )}
    </>
  );
};

export default ResourceExecutionCountPanel;
