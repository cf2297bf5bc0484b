/** Everything about dictation that the user can choose, as one card for the settings. */
import Box from '@mui/material/Box';
import ToggleButton from '@mui/material/ToggleButton';
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup';
import Typography from '@mui/material/Typography';
import { type ReactNode, useState } from 'react';
import { authService } from '#renderer/foundation/authService.ts';
import { tell } from '#renderer/foundation/bridge.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SettingsRow } from '#renderer/ui/form/SettingsRow.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { useLanguage } from './LanguageProvider.tsx';
import { LanguageSelector } from './LanguageSelector.tsx';
import { MicTest } from './MicTest.tsx';

const VIZ_MODES = ['bars', 'circular'] as const;
type VizMode = (typeof VIZ_MODES)[number];

const Block = ({ title, children }: { title: string; children: ReactNode }) => (
  <Box sx={{ py: 2 }}>
    <Typography component="h3" sx={{ mb: 1.5 }}>
      {title}
    </Typography>
    {children}
  </Box>
);

const WaveformChoice = () => {
  const t = useTranslate();
  const [mode, setMode] = useState<VizMode>(() =>
    authService.getLocalStorageItem('audioVizMode') === 'circular' ? 'circular' : 'bars',
  );
  const choose = (chosen: VizMode | null) => {
    if (!chosen) return;
    setMode(chosen);
    authService.setLocalStorageItem('audioVizMode', chosen);
    tell('AudioVizModeNotice', { mode: chosen });
  };
  return (
    <SettingsRow label={t('profile.audioVisualizationMode')}>
      {({ labelId }) => (
        <ToggleButtonGroup
          exclusive
          size="small"
          value={mode}
          onChange={(_event, chosen) => choose(chosen)}
          aria-labelledby={labelId}
        >
          {VIZ_MODES.map((name) => (
            <ToggleButton key={name} value={name}>
              {name === 'bars' ? t('profile.bars') : t('profile.circular')}
            </ToggleButton>
          ))}
        </ToggleButtonGroup>
      )}
    </SettingsRow>
  );
};

export const SpeechSettings = () => {
  const t = useTranslate();
  const language = useLanguage();
  return (
    <SettingsSection title={t('profile.groups.aiSpeech')}>
      <Block title={t('profile.micSectionTitle')}>
        <MicTest autoStart={false} showHeader={false} hideLabel />
      </Block>
      <Block title={t('profile.speechLanguageTitle')}>
        <LanguageSelector
          autoDetect={language.whisperAutoDetect}
          onAutoDetectChange={language.handleWhisperAutoDetectChange}
          selectedLanguage={language.whisperLanguage}
          onLanguageChange={language.handleWhisperLanguageChange}
        />
      </Block>
      <WaveformChoice />
    </SettingsSection>
  );
};
