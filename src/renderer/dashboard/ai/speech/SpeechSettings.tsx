/** Everything about dictation that the user can choose, as one card for the settings. */
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { type ReactNode, useState } from 'react';
import { authService } from '#renderer/foundation/authService.ts';
import { tell } from '#renderer/foundation/bridge.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { Segments } from '#renderer/ui/form/Segments.tsx';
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
  const choose = (chosen: VizMode) => {
    setMode(chosen);
    authService.setLocalStorageItem('audioVizMode', chosen);
    tell('AudioVizModeNotice', { mode: chosen });
  };
  return (
    <SettingsRow label={t('profile.audioVisualizationMode')}>
      {() => (
        <Segments
          label={t('profile.audioVisualizationMode')}
          segments={VIZ_MODES.map((value) => ({ value, name: t(`profile.${value}`) }))}
          selected={mode}
          onChoose={choose}
        />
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
