/** The lesson about dictation: hold the keys, speak, read it in the field. */
import MicNone from '@mui/icons-material/MicNone';
import Box from '@mui/material/Box';
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useLanguage } from '#renderer/dashboard/ai/speech/LanguageProvider.tsx';
import { MicTest } from '#renderer/dashboard/ai/speech/MicTest.tsx';
import { AUTO_DETECT } from '#renderer/dashboard/ai/speech/speechLanguages.ts';
import { DiagnosticsDialog } from '#renderer/dashboard/expansion/diagnostics/DiagnosticsDialog.tsx';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { CapText } from '#renderer/ui/CapText.tsx';
import type { TextIn } from '#shared/translationTable.ts';
import { isSpeechBusy, pttHotkeyLabel } from '#shared/tutorial/speechRules.ts';
import { createSpeechLesson, type SpeechLesson, type SpeechLessonState } from '../coach/speechLesson.ts';
import { BackButton, OnwardButton } from './Foot.tsx';
import { LessonFrame, QuietButton } from './LessonFrame.tsx';
import { LessonInput } from './LessonInput.tsx';
import { SpeechLanguagePicker } from './SpeechLanguagePicker.tsx';
import { speechLine } from './speechLine.ts';
import { useTutorial } from './useTutorial.ts';
import { WarningLine } from './WarningLine.tsx';

const useText = () => {
  const t = useTranslate();
  return (name: TextIn<'tutorialModal.aiSpeech'>, values?: Record<string, string>) =>
    t(`tutorialModal.aiSpeech.${name}`, values);
};

/** "Hold Ctrl + Super, say a few words": the chord as its keys. */
const Instruction = ({ platform }: { platform: string }) => {
  const keys = pttHotkeyLabel(platform).split('+');
  const places = keys.map((_, index) => `{{key${index}}}`).join('\u00a0+\u00a0');
  const caps = Object.fromEntries(keys.map((key, index) => [`key${index}`, key]));
  return <CapText text={useText()('desc1').replace('{{hotkey}}', places)} caps={caps} />;
};

const StatusLine = ({ state }: { state: SpeechLessonState }) => {
  const t = useTranslate();
  const { key, message, tone } = speechLine(state);
  const button = t('diagnostics.button');
  const line = message ?? (key && t(key, { button }));
  if (tone === 'warning') return <WarningLine>{line}</WarningLine>;
  return (
    <Box component="span" sx={{ color: tone === 'tip' ? 'text.primary' : undefined }}>
      {line}
    </Box>
  );
};

const Links = ({ lesson, state }: { lesson: SpeechLesson; state: SpeechLessonState }) => {
  const text = useText();
  const t = useTranslate();
  const { status, failure, micPermission, keysHeldInVain } = state;
  const { platform } = useTutorial();
  const isEnded = ['success', 'error', 'noResult', 'blocked'].includes(status);
  const microphone = () => {
    if (platform === 'darwin' && !isSpeechBusy(status)) {
      if (micPermission === 'not-determined') return ['micAllow', lesson.askForMicrophone] as const;
      if (micPermission === 'denied' || micPermission === 'restricted')
        return ['micOpenSettings', lesson.askForMicrophone] as const;
    }
    const canOpen = platform === 'darwin' || platform === 'win32';
    return canOpen && status === 'error' && failure?.code === 'MIC_ERROR'
      ? (['micOpenPrivacy', lesson.openMicSettings] as const)
      : null;
  };
  const action = microphone();
  return (
    <>
      {action && <QuietButton onClick={() => void action[1]()}>{text(action[0])}</QuietButton>}
      {isEnded && <QuietButton onClick={lesson.retry}>{text('retry')}</QuietButton>}
      {keysHeldInVain && status === 'ready' && (
        <DiagnosticsDialog source="tutorial" label={t('diagnostics.button')} />
      )}
    </>
  );
};

const LanguageRow = ({ disabled }: { disabled: boolean }) => {
  const text = useText();
  const { whisperAutoDetect, whisperLanguage, handleWhisperAutoDetectChange, handleWhisperLanguageChange } =
    useLanguage();
  return (
    <SpeechLanguagePicker
      autoDetect={whisperAutoDetect}
      language={whisperLanguage}
      disabled={disabled}
      caption={text('youSpeak')}
      onPick={(code) => {
        const auto = code === AUTO_DETECT;
        handleWhisperAutoDetectChange(auto);
        if (!auto) handleWhisperLanguageChange(code);
        track('tutorial_speech_language_changed', { auto, language: code });
      }}
    />
  );
};

export const SpeechStep = () => {
  const text = useText();
  const { platform, transcript: kept } = useTutorial();
  const field = useRef<HTMLInputElement>(null);
  const [lesson] = useState(() =>
    createSpeechLesson({
      initialResult: kept.get(),
      onResult: kept.set,
      onRetry: () => kept.set(null),
      focusField: () => field.current?.focus(),
    }),
  );
  const state = useSyncExternalStore(lesson.subscribe, lesson.get);
  useEffect(() => lesson.start(), [lesson]);

  const { status, transcript, micTestOpen } = state;
  const isSwitchedOn = useShared((shared) => shared.settings.whisperEnabled);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what kept dictation away may be gone with the setting
  useEffect(() => {
    if (micTestOpen) return;
    void lesson.arm();
    field.current?.focus();
  }, [lesson, micTestOpen, isSwitchedOn]);
  const isDone = status === 'success';
  const isBusy = isSpeechBusy(status);
  return (
    <LessonFrame
      topic={text('title')}
      done={isDone}
      headline={micTestOpen ? text('micTest') : <Instruction platform={platform} />}
      stage={
        micTestOpen ? (
          <MicTest showHeader={false} hideLabel meter="pulse" />
        ) : (
          <LessonInput
            ref={field}
            readOnly
            tall
            done={isDone}
            aria-label={text('fieldLabel')}
            placeholder={text('placeholder')}
            value={transcript}
            onFocus={lesson.fieldFocused}
          />
        )
      }
      caption={!micTestOpen && <StatusLine state={state} />}
      links={
        micTestOpen ? (
          <QuietButton onClick={lesson.toggleMicTest}>{text('micTestBack')}</QuietButton>
        ) : (
          <Links lesson={lesson} state={state} />
        )
      }
      footStart={<BackButton />}
      footMiddle={
        <>
          <LanguageRow disabled={isBusy} />
          <QuietButton
            icon={<MicNone />}
            pressed={micTestOpen}
            disabled={isBusy}
            onClick={lesson.toggleMicTest}
          >
            {text('micTest')}
          </QuietButton>
        </>
      }
      footEnd={<OnwardButton done={isDone} />}
    />
  );
};
