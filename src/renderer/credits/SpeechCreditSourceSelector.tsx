import Box from '@mui/material/Box';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { type ReactNode, type Ref, useId } from 'react';
import { useLocale } from '#renderer/foundation/translation.tsx';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';
import { visuallyHidden } from '#renderer/ui/visuallyHidden.ts';
import type { BillingOwner } from './speechCreditSource.ts';

interface Props {
  personalCredits: number;
  personalLoading: boolean;
  companyCredits: number;
  companyLoaded: boolean;
  companyLoading: boolean;
  companyName: string;
  /** The elements that show the balances. */
  personalBalanceRef?: Ref<HTMLSpanElement>;
  companyBalanceRef?: Ref<HTMLSpanElement>;
  selectedOwner: BillingOwner;
  onSelect(owner: BillingOwner): void;
  pricingDetails: ReactNode;
}

/** From this many characters on the balance needs a smaller type. */
const LONG = 7;

/** Whose credits the next recording takes. */
export const SpeechCreditSourceSelector = (props: Props) => {
  const { selectedOwner, onSelect, pricingDetails, companyName } = props;
  const { t, locale } = useLocale();
  const id = useId();

  const options = [
    {
      owner: 'user' as const,
      title: t('companySpeech.personalLabel'),
      label: t('companySpeech.personalCreditsLabel'),
      description: t('companySpeech.personalBalanceHint'),
      emptyNote: t('companySpeech.personalEmpty'),
      balance: Number(props.personalCredits),
      loaded: !props.personalLoading,
      loading: props.personalLoading,
      balanceRef: props.personalBalanceRef,
    },
    {
      owner: 'company' as const,
      title: t('companySpeech.companyLabel'),
      label: t('companySpeech.companyCreditsLabel'),
      description: [companyName, t('companySpeech.sharedBalanceHint')].filter(Boolean).join(' · '),
      emptyNote: t('companySpeech.companyEmpty'),
      balance: Number(props.companyCredits),
      loaded: props.companyLoaded,
      loading: props.companyLoading && !props.companyLoaded,
      balanceRef: props.companyBalanceRef,
    },
  ].map((option) => {
    const isEmpty = option.loaded && option.balance <= 0;
    const note = () => {
      if (option.loading) return t('common.loading');
      if (!option.loaded) return t('companySpeech.balanceUnavailable');
      return isEmpty ? option.emptyNote : option.description;
    };
    return {
      ...option,
      isEmpty,
      isUnavailable: !option.loaded || isEmpty,
      note: note(),
      text: option.loaded ? option.balance.toLocaleString(locale) : '—',
    };
  });
  const selected = options.find(({ owner }) => owner === selectedOwner)!;

  return (
    <Box component="fieldset" aria-describedby={`${id}hint`} sx={{ m: 0, p: 0, border: 0, minWidth: 0 }}>
      <Typography
        component="legend"
        variant="h6"
        sx={{ display: 'flex', alignItems: 'center', gap: 1, p: 0 }}
      >
        {t('companySpeech.shortLabel')}
        <InfoPopup>{pricingDetails}</InfoPopup>
      </Typography>
      <Box component="span" id={`${id}hint`} sx={visuallyHidden}>
        {t('companySpeech.chooseSource')}
      </Box>
      <Box sx={{ display: 'grid', gridTemplateColumns: '1fr 1fr', gap: 1, my: 1 }}>
        {options.map(({ owner, title, label, note, text, balanceRef, isEmpty, isUnavailable }) => {
          const isSelected = owner === selectedOwner;
          return (
            <Tooltip key={owner} title={`${label} · ${note}`}>
              <Box
                component="label"
                // Reachable also while it can't be chosen, so that its reason can be read.
                tabIndex={isUnavailable ? 0 : -1}
                data-selected={isSelected}
                data-unavailable={isUnavailable}
                sx={{
                  p: 1.5,
                  border: 1,
                  borderColor: isSelected ? 'primary.main' : 'divider',
                  borderRadius: 1.2,
                  cursor: isUnavailable ? 'default' : 'pointer',
                  '&:has(:focus-visible)': { outline: '2px solid', outlineColor: 'primary.main' },
                }}
              >
                <Box
                  component="input"
                  type="radio"
                  name={id}
                  aria-label={label}
                  checked={isSelected}
                  disabled={isUnavailable}
                  onChange={() => onSelect(owner)}
                  sx={visuallyHidden}
                />
                <Typography component="div">{title}</Typography>
                <Typography
                  component="div"
                  variant={text.length > LONG ? 'h6' : 'h5'}
                  color={isEmpty ? 'error' : 'textPrimary'}
                >
                  <span ref={balanceRef}>{text}</span>
                </Typography>
                <Typography component="div" variant="caption" color="textSecondary">
                  {note}
                </Typography>
              </Box>
            </Tooltip>
          );
        })}
      </Box>
      <Typography role="status" variant="caption" color="textSecondary">
        {t('companySpeech.nextRecording', { source: selected.title })}
        {selected.isEmpty && ` ${t('companySpeech.selectedEmpty')}`}
      </Typography>
    </Box>
  );
};
