import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { QuietButton } from './LessonFrame.tsx';
import { useTutorial } from './useTutorial.ts';

export const BackButton = () => {
  const t = useTranslate();
  return <QuietButton onClick={useTutorial().handlePrev}>{t('tutorialModal.buttons.previous')}</QuietButton>;
};

/** The way on: quiet while there is something to try, filled once it has worked. */
export const OnwardButton = ({ done }: { done: boolean }) => {
  const t = useTranslate();
  const { handleNext, skipStep } = useTutorial();
  return done ? (
    <AppButton className="main-btn-primary" onClick={handleNext}>
      {t('tutorialModal.buttons.next')}
    </AppButton>
  ) : (
    <QuietButton onClick={skipStep}>{t('tutorialModal.buttons.skipThisStep')}</QuietButton>
  );
};
