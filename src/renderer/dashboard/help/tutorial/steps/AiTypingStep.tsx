/** The lesson for those who forget a trigger: its beginning is enough, or that of the text. */
import ArrowBack from '@mui/icons-material/ArrowBack';
import ArrowForward from '@mui/icons-material/ArrowForward';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useCallback, useEffect, useState } from 'react';
import { readSuggestFlags } from '#renderer/dashboard/expansion/triggers/suggestFlags.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { CapText } from '#renderer/ui/CapText.tsx';
import { isInlineSteerableCategory } from '#shared/activationModes.ts';
import type { SuggestFlags } from '#shared/records.ts';
import { recallDemoFor } from '#shared/tutorial/demoCatalogue.ts';
import { AiTypingTogglesPanel } from './AiTypingTogglesPanel.tsx';
import { BackButton, OnwardButton } from './Foot.tsx';
import { LessonFrame, QuietButton, StageBox } from './LessonFrame.tsx';
import { RecallExercise } from './RecallExercise.tsx';
import { SuggestionsTryField, type TryState } from './SuggestionsTryField.tsx';
import { hintLiteral } from './suggestTry.ts';
import { useLesson, useTutorial } from './useTutorial.ts';

const FRESH: TryState = { accepted: false, popupOpen: false };
const tell = (event: string, properties?: object) => track(event, { ...properties });

/** The lesson's own switch wakes the real suggestions, which would take its keys. */
const keepRealOnesAway = () => void ask('suspendSuggestions', true);

const useArrows = () => {
  const [arrows, setArrows] = useState(true);
  useEffect(() => void ask('readSuggestArrowsAvailable').then((answer) => setArrows(answer !== false)), []);
  return arrows;
};

export const AiTypingStep = () => {
  const { t, locale } = useLocale();
  const user = useShared((state) => state.usersReducer.user);
  const { topic } = useTutorial();
  const { category } = useLesson();
  const arrows = useArrows();
  const [flags, setFlags] = useState(() => readSuggestFlags(user));
  const [wasOff] = useState(!flags.suggestions);
  const [isRecall, setRecall] = useState(false);
  const [wasDone, setDone] = useState(false);
  const [{ accepted, popupOpen }, setTry] = useState(FRESH);

  const heard = useCallback((state: TryState) => {
    setTry(state);
    if (state.accepted) setDone(true);
  }, []);
  const pushed = useCallback((next: SuggestFlags) => {
    setFlags(next);
    keepRealOnesAway();
  }, []);

  const spec = topic.spec();
  const prefix = topic.isInline() ? topic.prefix() : null;
  const recall = recallDemoFor(category, locale);
  const text = (
    name: 'title' | 'successTitle' | 'hint' | 'recallHint' | 'success' | 'seeRecall' | 'backToPractice',
  ) => t(`tutorialModal.aiTyping.lesson.${name}`);

  const headline = () => {
    if (accepted) return t('tutorialModal.aiTyping.lesson.successInstruction');
    if (popupOpen)
      return <CapText text={t('tutorialModal.aiTyping.lesson.insertInstruction')} caps={{ key: 'Tab' }} />;
    const trigger = isRecall && recall ? recall.phrase : hintLiteral(prefix, spec);
    return <CapText text={t('tutorialModal.aiTyping.lesson.instruction')} caps={{ trigger }} />;
  };
  const switchPane = (to: boolean) => () => {
    setTry(FRESH);
    setRecall(to);
  };

  const foot = { footStart: <BackButton />, footEnd: <OnwardButton done={wasDone} /> };
  if (wasOff && !flags.suggestions) {
    return (
      <LessonFrame
        topic={text('title')}
        headline={t('tutorialModal.aiTyping.title')}
        stage={
          <StageBox open>
            <AiTypingTogglesPanel t={t} user={user} initialFlags={flags} onPushed={pushed} />
          </StageBox>
        }
        caption={t('tutorialModal.aiTyping.descOff')}
        {...foot}
      />
    );
  }
  const isReadable = isInlineSteerableCategory(category) && category !== 'cjk';
  /** Why suggestions don't work for this user, if so. */
  const obstacleNote = () => {
    if (!isReadable) return t('triggers.aiTyping.steeredNote');
    return topic.isInline() ? undefined : t('triggers.aiTyping.hotkeyModeNote');
  };
  const caption = () => {
    if (accepted) return text('success');
    // What pops up here will not elsewhere.
    const obstacle = obstacleNote();
    if (obstacle) return <Typography variant="caption">{obstacle}</Typography>;
    return text(isRecall ? 'recallHint' : 'hint');
  };
  const fields = { t, onState: heard, onEvent: tell };
  return (
    <LessonFrame
      topic={accepted ? text('successTitle') : isRecall ? t('tutorialModal.recall.title') : text('title')}
      done={accepted}
      headline={headline()}
      stage={
        <Box sx={{ minHeight: 112 }}>
          {isRecall && recall ? (
            <RecallExercise {...fields} demo={recall} disabled={!flags.recall} />
          ) : (
            <SuggestionsTryField {...fields} prefix={prefix} demoSpec={spec} arrows={arrows} />
          )}
        </Box>
      }
      caption={!popupOpen && caption()}
      links={
        !popupOpen &&
        recall &&
        (isRecall ? (
          <QuietButton icon={<ArrowBack />} onClick={switchPane(false)}>
            {text('backToPractice')}
          </QuietButton>
        ) : (
          <QuietButton icon={<ArrowForward />} onClick={switchPane(true)}>
            {text('seeRecall')}
          </QuietButton>
        ))
      }
      {...foot}
    />
  );
};
