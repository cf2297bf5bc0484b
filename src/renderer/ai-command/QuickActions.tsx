import ArrowDropDown from '@mui/icons-material/ArrowDropDown';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Divider from '@mui/material/Divider';
import ListSubheader from '@mui/material/ListSubheader';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import {
  AI_COMMAND_PRESETS,
  buildPresetCommand,
  languageDisplayName,
  readLastTranslateTarget,
  saveLastTranslateTarget,
  type Target,
  translateTargets,
} from '#renderer/ai/presets.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { OtherLanguageDialog } from './OtherLanguageDialog.tsx';

interface Props {
  disabled: boolean;
  /** Takes the command's text; nothing runs yet. */
  onChoose(command: string): void;
}

const NO_TARGETS: ReturnType<typeof translateTargets> = { recent: [], pinned: [], rest: [] };
const TRANSLATE = AI_COMMAND_PRESETS.find(({ id }) => id === 'translate')!;

/** Ready-made commands for the field above them. */
export const QuickActions = ({ disabled, onChoose }: Props) => {
  const { t, locale } = useLocale();
  const [anchor, setAnchor] = useState<Element | null>(null);
  /** Named when the menu last opened: naming them all takes too long for each key that is typed above. */
  const [{ recent, pinned, rest }, setTargets] = useState(NO_TARGETS);
  const [asksLanguage, setAsksLanguage] = useState(false);
  const own = languageDisplayName(locale);

  const openMenu = (button: Element) => {
    setTargets(translateTargets(locale, readLastTranslateTarget()));
    setAnchor(button);
  };
  const translateTo = (language: string) => onChoose(buildPresetCommand(t, TRANSLATE, language));
  const item = ({ code, name }: Target) => (
    <MenuItem
      key={code}
      onClick={() => {
        setAnchor(null);
        saveLastTranslateTarget(code);
        translateTo(name);
      }}
    >
      {name}
    </MenuItem>
  );

  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1 }}>
      <Typography variant="caption" color="textSecondary">
        {t('aiCommand.presetsLabel')}
      </Typography>
      {AI_COMMAND_PRESETS.map((preset) => {
        const opensMenu = preset === TRANSLATE;
        return (
          <Button
            key={preset.id}
            size="small"
            variant="outlined"
            disabled={disabled}
            aria-haspopup={opensMenu ? 'menu' : undefined}
            endIcon={opensMenu && <ArrowDropDown />}
            onClick={({ currentTarget }) =>
              opensMenu ? openMenu(currentTarget) : onChoose(buildPresetCommand(t, preset, own))
            }
          >
            {opensMenu ? t('aiCommand.presetTranslateMenu') : t(preset.labelKey, { language: own })}
          </Button>
        );
      })}
      <Menu
        anchorEl={anchor}
        open={anchor !== null}
        onClose={() => setAnchor(null)}
        slotProps={{ paper: { sx: { maxHeight: 360 } } }}
      >
        {recent.length > 0 && (
          <ListSubheader key="recent">{t('aiCommand.presetTranslateRecent')}</ListSubheader>
        )}
        {recent.map(item)}
        <ListSubheader key="all">{t('aiCommand.presetTranslateAll')}</ListSubheader>
        {[...pinned, ...rest].map(item)}
        <Divider key="line" />
        <MenuItem
          key="other"
          onClick={() => {
            setAnchor(null);
            setAsksLanguage(true);
          }}
        >
          {t('aiCommand.presetTranslateOther')}
        </MenuItem>
      </Menu>
      {asksLanguage && <OtherLanguageDialog onClose={() => setAsksLanguage(false)} onChoose={translateTo} />}
    </Box>
  );
};
