import Autocomplete from '@mui/material/Autocomplete';
import Box from '@mui/material/Box';
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import InputAdornment from '@mui/material/InputAdornment';
import TextField from '@mui/material/TextField';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FlagPicture } from '#renderer/ui/FlagPicture.tsx';
import {
  AUTO_DETECT,
  findLanguages,
  flagPictures,
  type SpeechLanguage,
  speechLanguageOptions,
} from './speechLanguages.ts';

interface Props {
  autoDetect: boolean;
  onAutoDetectChange(on: boolean): void;
  selectedLanguage: string;
  onLanguageChange(code: string): void;
  id?: string;
}

const Flag = ({ language, inText = true }: { language: SpeechLanguage; inText?: boolean }) => (
  <FlagPicture
    {...(language.code !== AUTO_DETECT && flagPictures(language))}
    alt={`${language.name} flag`}
    width={20}
    height={15}
    sign={inText && language.flag}
  />
);

const nameOf = ({ nativeName, name }: SpeechLanguage) => nativeName ?? name;

export const LanguageSelector = ({
  autoDetect,
  onAutoDetectChange,
  selectedLanguage,
  onLanguageChange,
  id = 'language-select',
}: Props) => {
  const t = useTranslate();
  const options = speechLanguageOptions.map((language) =>
    // All but "auto-detect" are called as their speakers call them.
    language.code === AUTO_DETECT ? { ...language, nativeName: t('whisper.autoDetectModelLabel') } : language,
  );
  const english = speechLanguageOptions.find(({ code }) => code === 'en')!;
  const selected = speechLanguageOptions.find(({ code }) => code === selectedLanguage) ?? english;

  const pick = (language: SpeechLanguage | null) => {
    if (!language) return;
    onAutoDetectChange(language.code === AUTO_DETECT);
    if (language.code !== AUTO_DETECT) onLanguageChange(language.code);
  };

  return (
    <Box>
      <FormControlLabel
        control={<Checkbox checked={autoDetect} onChange={(_event, on) => onAutoDetectChange(on)} />}
        label={t('profile.autoDetectLanguage')}
      />
      {!autoDetect && (
        <Autocomplete
          id={id}
          autoHighlight
          options={options}
          value={selected}
          onChange={(_event, language) => pick(language)}
          getOptionLabel={nameOf}
          getOptionKey={({ code }) => code}
          filterOptions={(offered, { inputValue }) =>
            // The name that stands there is no search.
            findLanguages(offered, inputValue === nameOf(selected) ? '' : inputValue)
          }
          renderOption={({ key, ...row }, language) => (
            <Box component="li" key={key} {...row} sx={{ display: 'flex', gap: 1.25 }}>
              <Flag language={language} />
              {nameOf(language)}
            </Box>
          )}
          renderInput={({ slotProps, ...field }) => (
            <TextField
              {...field}
              label={t('profile.selectLanguage')}
              placeholder={t('common.searchLanguages')}
              slotProps={{
                ...slotProps,
                input: {
                  ...slotProps?.input,
                  startAdornment: (
                    <InputAdornment position="start">
                      <Flag key={selected.code} language={selected} inText={false} />
                    </InputAdornment>
                  ),
                },
                htmlInput: { ...slotProps?.htmlInput, autoComplete: 'off' },
              }}
            />
          )}
          sx={{ mt: 1 }}
        />
      )}
    </Box>
  );
};
