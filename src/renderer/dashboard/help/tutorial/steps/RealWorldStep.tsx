/** The last lesson: the same in the application in which the user writes. */
import Box from '@mui/material/Box';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { CapText } from '#renderer/ui/CapText.tsx';
import { codePoints } from '#shared/text.ts';
import { withoutFirst } from '#shared/tutorial/lessonRules.ts';
import { hotkeyLabel } from '../coach/tryoutText.ts';
import { BackButton, OnwardButton } from './Foot.tsx';
import { LessonFrame, QuietButton, StageBox } from './LessonFrame.tsx';
import { useLesson, useTutorial } from './useTutorial.ts';
import { WarningLine } from './WarningLine.tsx';

const Caption = () => {
  const t = useTranslate();
  const { topic } = useTutorial();
  const { openFailed, inOurWindow, bareTyped, stuck } = useLesson().realWorld;
  const [symbol = ''] = codePoints(topic.literal());
  const caps = { symbol, key: withoutFirst(topic.literal()) };
  const hint = () => {
    if (openFailed) return t('tutorialModal.worksEverywhere.openEditorFailed');
    if (bareTyped) return t('tutorialModal.activateResource.prefixNearMissNoCombo');
    if (inOurWindow) return t('tutorialModal.worksEverywhere.typedInOurWindow');
    return stuck ? t('tutorialModal.activateResource.stuckHintRealWorldSlow') : null;
  };
  const text = hint();
  return text ? (
    <WarningLine>
      <CapText text={text} caps={caps} />
    </WarningLine>
  ) : (
    <>
      <Box
        component="span"
        sx={{ width: 8, height: 8, mt: 0.85, borderRadius: '50%', bgcolor: 'primary.main', flexShrink: 0 }}
      />
      {t('tutorialModal.worksEverywhere.watching')}
    </>
  );
};

export const RealWorldStep = () => {
  const t = useTranslate();
  const { topic, tryRealWorld, finishTutorial, handleSeeMore } = useTutorial();
  const { done, isOpening } = useLesson().realWorld;
  const account = useShared((state) => state.usersReducer.user);
  const isTour = useShared((state) => state.generalReducer.featureTourOpen);
  const finish = isTour ? (
    <OnwardButton done={done} />
  ) : (
    <AppButton
      // Another button, so that the keyboard goes on from it.
      key={String(done)}
      className={done ? 'main-btn-primary' : 'main-btn-secondary'}
      autoFocus={done}
      onClick={() => void finishTutorial({ finished: true })}
    >
      {t('tutorialModal.buttons.finish')}
    </AppButton>
  );
  if (done) {
    return (
      <LessonFrame
        done
        topic={t('tutorialModal.aiTyping.lesson.successTitle')}
        headline={t('tutorialModal.activateResource.tryRealDone')}
        stage={<StageBox>{topic.spec().value}</StageBox>}
        footStart={
          <>
            <BackButton />
            {!isTour && <QuietButton onClick={handleSeeMore}>{t('tutorialModal.seeMore.title')}</QuietButton>}
          </>
        }
        footEnd={finish}
      />
    );
  }
  return (
    <LessonFrame
      topic={t('tutorialModal.worksEverywhere.title')}
      headline={
        <CapText
          text={t(
            topic.isInline()
              ? 'tutorialModal.worksEverywhere.body'
              : 'tutorialModal.worksEverywhere.bodyHotkey',
          )}
          caps={{ trigger: topic.literal(), key: topic.spec().key, hotkey: hotkeyLabel(account, t) }}
        />
      }
      stage={
        <StageBox open>
          <AppButton
            className="main-btn-primary"
            autoFocus
            busy={isOpening}
            onClick={() => void tryRealWorld()}
          >
            {t('tutorialModal.worksEverywhere.openEditor')}
          </AppButton>
        </StageBox>
      }
      caption={<Caption />}
      footStart={<BackButton />}
      footEnd={finish}
    />
  );
};
