import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { KeyboardEvent } from 'react';
import { useLocale } from '#renderer/foundation/translation.tsx';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';
import { CreditsExplanation } from './CreditsExplanation.tsx';

type Pool = 'user' | 'company';

interface Props {
  pool: Pool;
  onChange(pool: Pool): void;
  userCredits: number;
  companyCredits: number;
  /** Without a company there is nothing to choose, only a balance to see. */
  hasCompany: boolean;
  /** Why it can't be changed now. */
  locked?: string | undefined;
}

const cards = {
  user: { caption: 'aiCommandsScreen.userCreditsLeft', title: 'aiCommandsScreen.billToUser' },
  company: { caption: 'aiCommandsScreen.companyCreditsLeft', title: 'aiCommandsScreen.billToCompany' },
} as const;

/** Whose AI credits a command costs. */
export const BillingChoice = (props: Props) => {
  const { pool, onChange, userCredits, companyCredits, hasCompany, locked } = props;
  const { t, number } = useLocale();
  const balances = { user: userCredits, company: companyCredits };
  const pools: Pool[] = hasCompany ? ['user', 'company'] : ['user'];

  const onKeyDown = (event: KeyboardEvent, to: Pool) => {
    const isArrow = event.key.startsWith('Arrow');
    if (!isArrow && event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    event.stopPropagation();
    const next = isArrow && hasCompany ? (to === 'user' ? 'company' : 'user') : to;
    // An empty company is only ever chosen on purpose, with the pointer.
    if (locked || (next === 'company' && companyCredits <= 0)) return;
    onChange(next);
    const card = event.currentTarget.parentElement?.querySelector<HTMLElement>(`[data-pool="${next}"]`);
    card?.focus();
  };

  return (
    <Box role="radiogroup" aria-label={t('aiCommand.billToAria')} sx={{ display: 'flex', gap: 1 }}>
      {pools.map((owner) => {
        const { caption, title } = cards[owner];
        const isEmptyCompany = owner === 'company' && companyCredits <= 0;
        const isChosen = pool === owner;
        return (
          <Box
            key={owner}
            role="radio"
            data-pool={owner}
            aria-checked={isChosen}
            aria-disabled={Boolean(locked)}
            aria-label={`${t(caption)}: ${number(balances[owner])}`}
            tabIndex={isChosen ? 0 : -1}
            title={locked ?? t(isEmptyCompany ? 'aiCommandsScreen.noCompanyCredits' : title)}
            onClick={() => !locked && onChange(owner)}
            onKeyDown={(event) => onKeyDown(event, owner)}
            sx={{
              display: 'flex',
              alignItems: 'center',
              gap: 1,
              px: 1.5,
              py: 0.75,
              border: 1,
              borderColor: isChosen && hasCompany ? 'primary.main' : 'divider',
              borderRadius: 1,
              bgcolor: isChosen && hasCompany ? 'action.selected' : 'transparent',
              cursor: locked || !hasCompany ? 'default' : 'pointer',
              opacity: locked ? 0.7 : 1,
            }}
          >
            <Box>
              <Typography variant="caption" color="textSecondary" component="div" noWrap>
                {t(caption)}
              </Typography>
              <Typography component="div" sx={{ fontWeight: 700, lineHeight: 1.2 }}>
                {number(balances[owner])}
              </Typography>
            </Box>
            <InfoPopup>
              <CreditsExplanation
                {...(owner === 'company' ? { note: t('profile.companyCreditsNote') } : {})}
              />
            </InfoPopup>
          </Box>
        );
      })}
    </Box>
  );
};
