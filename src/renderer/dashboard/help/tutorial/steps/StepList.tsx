import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { TextKey } from '#shared/translationTable.ts';
import { stripOrdinal, type TutorialFlowStep } from '#shared/tutorial/tracks.ts';
import { useTutorial } from './useTutorial.ts';

const entry = {
  display: 'block',
  width: '100%',
  minHeight: 30,
  px: 1.5,
  py: 0.5,
  borderRadius: '10px',
  fontFamily: 'inherit',
  fontSize: '1.4rem',
  lineHeight: 1.6,
  textAlign: 'start',
} as const;

/** All steps that one can look at, beside the one that is shown. */
export const StepList = ({ steps, current }: { steps: readonly TutorialFlowStep[]; current: number }) => {
  const t = useTranslate();
  const { setStep } = useTutorial();
  const furthest = useShared((state) => state.generalReducer.resourcesTutorialMaxStep);
  return (
    <Box
      component="nav"
      aria-labelledby="tutorial-steps"
      sx={{
        width: 236,
        // In the smallest window the step needs the room; its buttons lead on and back.
        '@media (max-width: 700px)': { display: 'none' },
        flexShrink: 0,
        overflow: 'auto',
        px: 1.5,
        py: 2,
        bgcolor: 'action.hover',
        borderRight: 1,
        borderColor: 'divider',
      }}
    >
      <Box id="tutorial-steps" sx={{ px: 1.5, pb: 1, fontWeight: 700 }}>
        {t('tutorialModal.seeMore.title')}
      </Box>
      {steps.map(({ id, stepLabelKey, appStepIndex }) => {
        const label = stripOrdinal(t(`tutorialModal.steps.${stepLabelKey}` as TextKey));
        const isCurrent = appStepIndex === current;
        // The store opens one step after the other.
        const isOpen = appStepIndex <= Math.max(furthest, current + 1);
        return isOpen ? (
          <ButtonBase
            key={id}
            aria-current={isCurrent ? 'step' : undefined}
            onClick={() => setStep(appStepIndex)}
            sx={{
              ...entry,
              color: isCurrent ? 'text.primary' : 'text.secondary',
              fontWeight: isCurrent ? 700 : 400,
              bgcolor: isCurrent ? 'action.selected' : undefined,
              '&:hover': { color: 'text.primary' },
            }}
          >
            {label}
          </ButtonBase>
        ) : (
          <Box key={id} sx={{ ...entry, color: 'text.secondary' }}>
            {label}
          </Box>
        );
      })}
    </Box>
  );
};
