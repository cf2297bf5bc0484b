import Close from '@mui/icons-material/Close';
import Autocomplete, { createFilterOptions } from '@mui/material/Autocomplete';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { HotkeyDisplay } from '#renderer/ui/HotkeyDisplay.tsx';
import { keybindOf } from './commandKeys.ts';

interface PreviewProps {
  selectedKey: string | null;
  onClearKey(): void;
}

const AICommandKeybindPreview = ({ selectedKey, onClearKey }: PreviewProps) => {
  const t = useTranslate();
  const chord = keybindOf(selectedKey ?? '').replace(/\+$/, '');
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.5, minHeight: 30 }}>
      <HotkeyDisplay hotkey={appUtils.replaceCtrlWithCommandOnMacOs(chord)} />
      {selectedKey && (
        <IconButton size="small" aria-label={t('aiCommandsScreen.clearKeybindAria')} onClick={onClearKey}>
          <Close fontSize="inherit" />
        </IconButton>
      )}
    </Box>
  );
};

interface Props {
  value: string | null;
  onChange(key: string | null): void;
  offered: readonly string[];
}

const startsAsTyped = createFilterOptions<string>({ matchFrom: 'start' });

/** The key that runs the command together with Ctrl and Shift. */
export const KeyChoice = ({ value, onChange, offered }: Props) => {
  const t = useTranslate();
  const [typed, setTyped] = useState('');
  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', gap: 1 }}>
      <AICommandKeybindPreview selectedKey={value} onClearKey={() => onChange(null)} />
      <Autocomplete
        options={offered}
        filterOptions={startsAsTyped}
        value={value}
        onChange={(_event, key) => onChange(key)}
        onInputChange={(_event, text) => setTyped(text)}
        // Who has typed a letter has chosen its key, also when they go on by Tab.
        autoHighlight={typed !== ''}
        autoSelect
        onKeyDown={(event) => {
          // Enter takes the key, and doesn't send the form.
          if (event.key === 'Enter') event.preventDefault();
        }}
        renderInput={(params) => (
          <TextField
            {...params}
            label={t('aiCommandsScreen.chooseKeyLabel')}
            placeholder={t('aiCommandsScreen.chooseKeyPlaceholder')}
          />
        )}
      />
    </Box>
  );
};
