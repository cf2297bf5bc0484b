import Language from '@mui/icons-material/Language';
import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import Select from '@mui/material/Select';
import { FlagPicture } from '#renderer/ui/FlagPicture.tsx';
import { APP_LOCALES } from '#shared/languages.ts';
import type { Translate } from '#shared/translate.ts';

interface Props {
  t: Translate;
  locale: string;
  onChange(code: string): void;
}

const nameOf = (code: string) => APP_LOCALES.find((locale) => locale.code === code)?.name ?? code;

/** Lets whoever can't read the first screen choose their language. */
export const WelcomeLanguageSelect = ({ t, locale, onChange }: Props) => (
  <Select
    variant="standard"
    disableUnderline
    value={locale}
    onChange={({ target }) => onChange(target.value)}
    inputProps={{ 'aria-label': t('profile.language') }}
    renderValue={(code) => (
      <Box component="span" sx={{ display: 'inline-flex', alignItems: 'center', gap: 1 }}>
        <Language sx={{ fontSize: '1.8rem' }} />
        {nameOf(code)}
      </Box>
    )}
    sx={{ fontSize: '1.4rem' }}
  >
    {/* The present language may be missing from the list. */}
    {!APP_LOCALES.some(({ code }) => code === locale) && (
      <MenuItem value={locale} sx={{ display: 'none' }}>
        {locale}
      </MenuItem>
    )}
    {APP_LOCALES.map(({ code, name, flag, flagUrl }) => (
      <MenuItem key={code} value={code} sx={{ gap: 1 }}>
        <FlagPicture src={flagUrl} width={20} height={15} aria-hidden sign={flag} />
        {name}
      </MenuItem>
    ))}
  </Select>
);
