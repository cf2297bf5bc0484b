import Typography from '@mui/material/Typography';
import { useLocale, useTranslate } from '#renderer/foundation/translation.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { Figures } from '../figures/Figures.tsx';
import { percentText } from '../figures/percentText.ts';
import { useReport } from '../figures/useReport.ts';

interface Funnel {
  totalUsers?: number | string;
  tutorialDone?: number | string;
  activated?: number | string;
  tutorialNeverExpanded?: number | string;
}

/** A share of nothing is none. */
const FunnelFigures = ({ funnel }: { funnel: Funnel }) => {
  const t = useTranslate();
  const total = Number(funnel.totalUsers) || 0;
  const share = (name: string, field: keyof Funnel, highlighted: boolean) => {
    const count = Number(funnel[field]) || 0;
    return {
      name,
      value: percentText(count, total),
      note: t('adminDashboard.funnel.ofTotal', { count, total }),
      share: total && count / total,
      highlighted,
    };
  };
  return (
    <Figures
      minWidth={220}
      figures={[
        { name: t('adminDashboard.funnel.totalUsers'), value: total },
        share(t('adminDashboard.funnel.tutorialCompleted'), 'tutorialDone', true),
        share(t('adminDashboard.funnel.activated'), 'activated', true),
        share(t('adminDashboard.funnel.completedButNeverExpanded'), 'tutorialNeverExpanded', false),
      ]}
    />
  );
};

/** How far people come: through the tutorial, and to a snippet of their own. */
const OnboardingFunnelPanel = () => {
  const { t, locale } = useLocale();
  const { body, loading, error } = useReport<{ data?: Funnel }>(
    '/secured/admin/onboarding-funnel',
    {},
    { failed: t('adminDashboard.funnel.loadError'), of: locale },
  );
  const funnel = body?.data;
  return (
    <>
      <PageHeader title={t('adminDashboard.funnel.title')} lead={t('adminDashboard.funnel.subtitle')} />
      {loading ? (
        <Loader />
      ) : error ? (
        <Typography color="error">{error}</Typography>
      ) : funnel ? (
        <FunnelFigures funnel={funnel} />
      ) : (
        <Typography>{t('adminDashboard.funnel.noData')}</Typography>
      )}
    </>
  );
};

export default OnboardingFunnelPanel;
