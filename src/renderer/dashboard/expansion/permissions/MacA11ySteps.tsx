import Box from '@mui/material/Box';
import Link from '@mui/material/Link';
import type { Translate } from '#shared/translate.ts';

interface Props {
  t: Translate;
  className?: string;
  /** Opens the system's settings; given, the first step is a link that does it. */
  onOpenSettings?(): void;
}

/** How the user gives the Accessibility permission by hand. */
export const MacA11ySteps = ({ t, className = '', onOpenSettings }: Props) => (
  <Box className={className} sx={{ '& li': { mb: 1 }, '& p': { m: 0, mt: 1, color: 'text.secondary' } }}>
    <ol>
      <li>
        {onOpenSettings ? (
          <>
            <Link
              component="button"
              type="button"
              onClick={onOpenSettings}
              sx={{ verticalAlign: 'baseline' }}
            >
              {t('accessibility.gateStep1Link')}
            </Link>
            {t('accessibility.gateStep1Rest')}
          </>
        ) : (
          t('accessibility.gateStep1')
        )}
      </li>
      <li>{t('accessibility.gateStep2')}</li>
      <li>{t('accessibility.gateStep3')}</li>
    </ol>
    <p>{t('accessibility.gateNotListed')}</p>
    <p>{t('accessibility.gateOnButStuck')}</p>
  </Box>
);
