import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { CreditsExplanation } from '#renderer/credits/CreditsExplanation.tsx';
import { useLocale } from '#renderer/foundation/translation.tsx';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';
import type { TextKey } from '#shared/translationTable.ts';
import type { Effort, Pool } from './chatController.ts';

interface Props {
  pool: Pool;
  onPool(pool: Pool): void;
  hasCompany: boolean;
  credits: number;
  effort: Effort;
  onEffort(effort: Effort): void;
}

/** Who pays for the answers, and how much thought goes into them. */
export const ChatChoices = ({ pool, onPool, hasCompany, credits, effort, onEffort }: Props) => {
  const { t, number, colon } = useLocale();
  const isCompany = pool === 'company';
  const select = (
    label: TextKey,
    aria: TextKey,
    value: string,
    choose: (value: never) => void,
    options: [string, TextKey][],
  ) => (
    <TextField
      select
      label={t(label)}
      value={value}
      onChange={({ target }) => choose(target.value as never)}
      slotProps={{ htmlInput: { 'aria-label': t(aria) } }}
      sx={{ flex: 1, minWidth: 110 }}
    >
      {options.map(([option, key]) => (
        <MenuItem key={option} value={option}>
          {t(key)}
        </MenuItem>
      ))}
    </TextField>
  );
  return (
    <>
      <Typography
        component="div"
        color="textSecondary"
        sx={{ display: 'flex', alignItems: 'center', gap: 1 }}
      >
        {isCompany ? t('aiChat.companyCreditsLabel').trim() : `${t('profile.aiCreditsLeft')}${colon}`.trim()}
        <strong>{number(credits)}</strong>
        <InfoPopup>
          <CreditsExplanation>
            <Typography component="h3" variant="h6" sx={{ mt: 1.5 }}>
              {t('aiChat.understandingEffort')}
            </Typography>
            <Typography>{t('profile.effortTooltip')}</Typography>
          </CreditsExplanation>
        </InfoPopup>
      </Typography>
      <Box sx={{ display: 'flex', gap: 1 }}>
        {hasCompany &&
          select('aiChat.billingPlaceholder', 'aiChat.billingTypeAria', pool, onPool, [
            ['user', 'aiChat.userOption'],
            ['company', 'aiChat.companyOption'],
          ])}
        {select('aiChat.effortPlaceholder', 'aiChat.effortAria', effort, onEffort, [
          ['low', 'aiChat.effortNormal'],
          ['medium', 'aiChat.effortHigh'],
        ])}
      </Box>
    </>
  );
};
