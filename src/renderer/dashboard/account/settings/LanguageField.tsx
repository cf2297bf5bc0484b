import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import { tell } from '#renderer/foundation/bridge.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { FlagPicture } from '#renderer/ui/FlagPicture.tsx';
import { SettingsRow } from '#renderer/ui/form/SettingsRow.tsx';
import { APP_LOCALES } from '#shared/languages.ts';

const Language = ({ code }: { code: string }) => {
  const known = APP_LOCALES.find((locale) => locale.code === code);
  if (!known) return code;
  return (
    <Box component="span" sx={{ display: 'inline-flex', alignItems: 'center', gap: 1 }}>
      <FlagPicture src={known.flagUrl} width={22} aria-hidden sign={known.flag} />
      {known.name}
    </Box>
  );
};

/** The main process hands the choice to every window, this one too. */
export const LanguageField = () => {
  const { locale, t } = useLocale();
  return (
    <SettingsRow label={t('profile.language')} help={t('profile.languageHelp')}>
      {({ labelId }) => (
        <TextField
          select
          value={locale}
          onChange={({ target }) => tell('broadcastLocaleChange', target.value)}
          sx={{ width: 240 }}
          slotProps={{ select: { renderValue: (code) => <Language code={String(code)} />, labelId } }}
        >
          {APP_LOCALES.map(({ code }) => (
            <MenuItem key={code} value={code}>
              <Language code={code} />
            </MenuItem>
          ))}
        </TextField>
      )}
    </SettingsRow>
  );
};
