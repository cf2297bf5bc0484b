/** The tutorial's dialog: the same size for every step, so that nothing jumps. */
import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import Dialog from '@mui/material/Dialog';
import IconButton from '@mui/material/IconButton';
import { useEffect, useState } from 'react';
import { useServerOffers } from '#renderer/dashboard/data/useServerOffers.ts';
import { useExpansionReadiness } from '#renderer/dashboard/expansion/health/useExpansionReadiness.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { TextKey } from '#shared/translationTable.ts';
import {
  getMainSteps,
  mainFlowLength,
  numberedStepLabels,
  type TutorialFlowStep,
} from '#shared/tutorial/tracks.ts';
import { MacGate, WaylandGate } from './AccessGates.tsx';
import { AiTypingStep } from './AiTypingStep.tsx';
import { ExerciseStep } from './ExerciseStep.tsx';
import { FeatureStep } from './FeatureStep.tsx';
import { keepKeyboard } from './keepKeyboard.ts';
import { HEAD_HEIGHT, QuietButton } from './LessonFrame.tsx';
import { RealWorldStep } from './RealWorldStep.tsx';
import { SpeechStep } from './SpeechStep.tsx';
import { StepList } from './StepList.tsx';
import { useAccessGates } from './useAccessGates.ts';
import { useLesson, useTutorial } from './useTutorial.ts';
import { WelcomeStep } from './WelcomeStep.tsx';

const Bars = ({ lessons, current }: { lessons: TutorialFlowStep[]; current: number }) => {
  const t = useTranslate();
  const { parts, symbolStepOpen, realWorld } = useLesson();
  const labels = numberedStepLabels(
    lessons.map(({ stepLabelKey }) => t(`tutorialModal.steps.${stepLabelKey}` as TextKey)),
  );
  const isHalf = ({ id }: TutorialFlowStep) => {
    if (id === 'activateResource') return !symbolStepOpen && !(parts[0].expanded && !parts[0].bare);
    return id === 'worksEverywhere' ? !realWorld.done : false;
  };
  return (
    <Box component="ol" sx={{ display: 'flex', gap: 0.75, flex: 1, m: 0, p: 0, listStyle: 'none' }}>
      {lessons.map((lesson, index) => {
        const isCurrent = lesson.appStepIndex === current;
        const filled = isCurrent && isHalf(lesson) ? 50 : lesson.appStepIndex <= current ? 100 : 0;
        return (
          <Box
            component="li"
            key={lesson.id}
            aria-label={labels[index]}
            aria-current={isCurrent ? 'step' : undefined}
            sx={{ width: 36, height: 4, borderRadius: 2, overflow: 'hidden', bgcolor: 'action.selected' }}
          >
            <Box sx={{ width: `${filled}%`, height: 1, bgcolor: 'primary.main' }} />
          </Box>
        );
      })}
    </Box>
  );
};

const useGate = () => {
  const { waylandNeeded, macRefused } = useAccessGates();
  const [isSkipped, setSkipped] = useState(false);
  /** The gate says that it worked before it goes. */
  const [isMacGateUp, setMacGateUp] = useState(false);
  if (macRefused && !isMacGateUp) setMacGateUp(true);
  if (isSkipped) return null;
  if (isMacGateUp) return <MacGate onSkip={() => setSkipped(true)} />;
  return waylandNeeded ? <WaylandGate onSkip={() => setSkipped(true)} /> : null;
};

const Welcome = () => useGate() ?? <WelcomeStep />;

const STEPS: Partial<Record<string, () => React.ReactNode>> = {
  welcome: Welcome,
  activateResource: ExerciseStep,
  aiSpeech: SpeechStep,
  aiTyping: AiTypingStep,
  worksEverywhere: RealWorldStep,
};

export const TutorialDialog = () => {
  const t = useTranslate();
  const tutorial = useTutorial();
  useLesson();
  useExpansionReadiness();
  const step = useShared((state) => state.generalReducer.resourcesTutorialStep);
  const isTour = useShared((state) => state.generalReducer.featureTourOpen);
  const hasDictation = useShared((state) => state.usersReducer.user?.appSettings?.whisperEnabled === true);

  useEffect(() => {
    tutorial.setOpen(true);
    return () => tutorial.setOpen(false);
  }, [tutorial]);
  const { mail: canRefer } = useServerOffers();
  useEffect(() => tutorial.lesson.set({ canRefer }), [tutorial, canRefer]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the controller reads the step itself
  useEffect(() => tutorial.follow(), [tutorial, step]);

  const steps = tutorial.steps();
  const id = steps[step]?.id ?? 'welcome';
  const lessons = getMainSteps(steps).filter(
    (lesson) => lesson.id !== 'welcome' && (lesson.id !== 'aiSpeech' || hasDictation),
  );
  const Step = STEPS[id];
  const shown = steps[step];
  const isBeyondLessons = isTour || shown?.isActiveInMainSteps === false;
  /** Whoever has come this far has been through the lessons. */
  const leave = () => void tutorial.finishTutorial({ finished: true });
  return (
    <Dialog
      open
      {...keepKeyboard}
      aria-labelledby="tutorial-title"
      // A click beside the dialog may have been meant for anything.
      onClose={(_, reason) => {
        if (reason !== 'escapeKeyDown') return;
        if (isBeyondLessons) leave();
        else tutorial.skipTutorial();
      }}
      slotProps={{
        paper: {
          sx: {
            width: 760,
            height: 520,
            maxWidth: 'calc(100vw - 48px)',
            maxHeight: 'calc(100vh - 48px)',
            m: 3,
            display: 'flex',
            flexDirection: 'column',
          },
        },
      }}
    >
      {isBeyondLessons ? (
        <Box sx={{ display: 'flex', flex: 1, minHeight: 0 }}>
          <StepList steps={isTour ? steps : steps.slice(mainFlowLength(steps))} current={step} />
          <Box sx={{ display: 'flex', flexDirection: 'column', flex: 1, minWidth: 0 }}>
            <Box sx={{ display: 'flex', justifyContent: 'flex-end', flexShrink: 0, p: 1 }}>
              <IconButton aria-label={t('common.closeAria')} onClick={leave}>
                <Close />
              </IconButton>
            </Box>
            {Step ? <Step /> : shown && <FeatureStep key={id} step={shown} />}
          </Box>
        </Box>
      ) : (
        <>
          <Box sx={{ display: 'flex', alignItems: 'center', height: HEAD_HEIGHT, px: 3, flexShrink: 0 }}>
            {id === 'welcome' ? <Box sx={{ flex: 1 }} /> : <Bars lessons={lessons} current={step} />}
            <QuietButton onClick={tutorial.skipTutorial}>
              {t('tutorialModal.buttons.skipTutorial')}
            </QuietButton>
          </Box>
          {Step && <Step />}
        </>
      )}
    </Dialog>
  );
};
