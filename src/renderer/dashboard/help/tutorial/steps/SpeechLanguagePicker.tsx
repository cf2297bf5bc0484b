import Language from '@mui/icons-material/Language';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useRef, useState } from 'react';
import {
  AUTO_DETECT,
  type SpeechLanguage,
  speechLanguageOptions,
} from '#renderer/dashboard/ai/speech/speechLanguages.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { QuietButton } from './LessonFrame.tsx';

interface Props {
  autoDetect: boolean;
  language: string;
  disabled: boolean;
  onPick(code: string): void;
  caption: string;
}

const find = (code: string) => speechLanguageOptions.find((option) => option.code === code);

/** Which language is spoken, in one word and a menu. */
export const SpeechLanguagePicker = ({ autoDetect, language, disabled, onPick, caption }: Props) => {
  const { t, colon } = useLocale();
  const anchor = useRef<HTMLSpanElement>(null);
  const [isOpen, setOpen] = useState(false);
  const shown = (autoDetect ? undefined : (find(language) ?? find('en'))) ?? speechLanguageOptions[0]!;
  const nameOf = ({ code, nativeName, name }: SpeechLanguage) =>
    code === AUTO_DETECT ? t('whisper.autoDetectModelLabel') : (nativeName ?? name);
  return (
    <span ref={anchor}>
      <QuietButton icon={<Language />} disabled={disabled} onClick={() => setOpen(true)}>
        {caption + colon + nameOf(shown)}
      </QuietButton>
      <Menu
        open={isOpen}
        anchorEl={() => anchor.current!}
        onClose={() => setOpen(false)}
        slotProps={{ paper: { sx: { maxHeight: 320 } } }}
      >
        {speechLanguageOptions.map((option) => (
          <MenuItem
            key={option.code}
            selected={option.code === shown.code}
            onClick={() => {
              setOpen(false);
              onPick(option.code);
            }}
          >
            {nameOf(option)}
          </MenuItem>
        ))}
      </Menu>
    </span>
  );
};
