/** The first lesson: type a few letters, and a whole message stands there. */
import PlayCircleOutline from '@mui/icons-material/PlayCircleOutlined';
import Box from '@mui/material/Box';
import { useState } from 'react';
import { DiagnosticsDialog } from '#renderer/dashboard/expansion/diagnostics/DiagnosticsDialog.tsx';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { CapText } from '#renderer/ui/CapText.tsx';
import { isInlineSteerableCategory } from '#shared/activationModes.ts';
import type { ActivationMode } from '#shared/records.ts';
import { shouldShowComboHint, triggerKeyHintCaps } from '#shared/tutorial/coachHints.ts';
import { lessonLiteral } from '#shared/tutorial/lessonRules.ts';
import { type Caption, captionOf, isStuck } from '../coach/caption.ts';
import { hotkeyLabel } from '../coach/tryoutText.ts';
import { TypingDemo } from '../demos/TypingDemo.tsx';
import { openMacA11ySettings, openWaylandInputSetup } from './askForAccess.ts';
import { BackButton, OnwardButton } from './Foot.tsx';
import { LessonFrame, QuietButton, StageBox } from './LessonFrame.tsx';
import { PracticeInput } from './PracticeInput.tsx';
import { useAccessGates } from './useAccessGates.ts';
import { useLesson, useTutorial } from './useTutorial.ts';
import { WarningLine } from './WarningLine.tsx';

const Film = () => {
  const t = useTranslate();
  const { topic, keepTrying, showFilm, skipAnyway } = useTutorial();
  const { skipConfirm } = useLesson();
  const account = useShared((state) => state.usersReducer.user);
  const { literal, full, beat } = topic.target();
  const hotkey = topic.isInline() ? undefined : hotkeyLabel(account, t);
  const text = (name: 'skipDemoLine' | 'demoCaptionType' | 'demoCaptionExpanded' | 'placeholder') =>
    t(`tutorialModal.activateResource.${name}`);
  return (
    <LessonFrame
      headline={t('tutorialModal.activateResource.exercise.demoTitle')}
      stage={
        <TypingDemo
          nativeAbbrev={literal}
          nativeValue={topic.spec().value}
          hotkey={hotkey}
          typeCaption={text(skipConfirm ? 'skipDemoLine' : hotkey ? 'placeholder' : 'demoCaptionType')}
          expandedCaption={text(skipConfirm ? 'skipDemoLine' : 'demoCaptionExpanded')}
          {...(beat === 2 && {
            contrastWord: lessonLiteral(full, 1),
            contrastTitle: t('tutorialModal.activateResource.contrastTitle'),
            contrastWithLabel: t('tutorialModal.activateResource.compareWithLabel'),
            contrastWithoutLabel: t('tutorialModal.activateResource.compareWithoutLabel'),
          })}
        />
      }
      footStart={<BackButton />}
      footEnd={
        skipConfirm ? (
          <>
            <QuietButton onClick={skipAnyway}>{t('tutorialModal.buttons.skipAnyway')}</QuietButton>
            <AppButton className="main-btn-primary" autoFocus onClick={keepTrying}>
              {t('tutorialModal.buttons.keepTrying')}
            </AppButton>
          </>
        ) : (
          <AppButton className="main-btn-primary" autoFocus onClick={() => showFilm(false)}>
            {t('tutorialModal.activateResource.exercise.returnToExercise')}
          </AppButton>
        )
      }
    />
  );
};

/** Offers the other way of expanding, where it can work. */
const ModeLink = ({ to }: { to: ActivationMode }) => {
  const t = useTranslate();
  const { chooseMode } = useTutorial();
  const name = to === 'inline' ? 'switchToInline' : 'switchToHotkey';
  return (
    <QuietButton
      onClick={() => {
        track(`tutorial_switch_to_${to}_clicked`);
        void chooseMode(to);
      }}
    >
      {t(`tutorialModal.activateResource.${name}`)}
    </QuietButton>
  );
};

const CaptionLine = ({ text, caps, tone }: Caption) => {
  const line = <CapText text={text} caps={caps} />;
  if (tone === 'warning') return <WarningLine>{line}</WarningLine>;
  if (tone === 'plain') return <span>{line}</span>;
  return (
    <Box
      component="span"
      sx={{
        px: 1.75,
        py: 0.5,
        borderRadius: '99px',
        bgcolor: 'action.selected',
        color: 'text.primary',
        fontWeight: 700,
      }}
    >
      {line}
    </Box>
  );
};

const Practice = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const tutorial = useTutorial();
  const lesson = useLesson();
  const account = useShared((state) => state.usersReducer.user);
  const { waylandNeeded, macRefused } = useAccessGates();
  const [fieldLength, setFieldLength] = useState(0);

  const { topic } = tutorial;
  const part = tutorial.lesson.part();
  const isInline = topic.isInline();
  const target = topic.target();
  const spec = topic.spec();
  const { literal } = target;
  const isDone = part.expanded;
  const text = (name: 'title' | 'symbolStepTitle' | 'successLine' | 'insertForMe' | 'cantTypeIntro') =>
    t(`tutorialModal.activateResource.${name}`);

  const caption = captionOf({
    lesson,
    part,
    target,
    spec,
    isInline,
    fieldLength,
    t,
    platform: tutorial.platform,
    needsWaylandAccess: waylandNeeded,
    macAccessRefused: macRefused,
    hotkey: hotkeyLabel(account, t),
  });
  const stuck = !isDone && isStuck(lesson, fieldLength);
  const canInline = isInlineSteerableCategory(lesson.category) && lesson.category !== 'cjk';
  const cannotType = lesson.keyboardCannotType && !isDone && !lesson.isInserting && !spec.otherLayout;

  const combo = topic.combo();
  const needsKeyTip = !isDone && !cannotType && isInline && !lesson.hints.combo && !spec.otherLayout;
  const headline = () => {
    if (isDone) return text('successLine');
    if (cannotType) return text('cantTypeIntro');
    if (isInline)
      return (
        <CapText
          text={t('tutorialModal.activateResource.exercise.instruction')}
          caps={{ trigger: literal }}
        />
      );
    return (
      <CapText
        text={t('tutorialModal.activateResource.step2HotkeyBody')}
        caps={{ key: spec.key, hotkey: hotkeyLabel(account, t) }}
      />
    );
  };
  const links = () => {
    if (isDone)
      return (
        <QuietButton onClick={tutorial.retryLessonPart}>{t('tutorialModal.buttons.tryAgain')}</QuietButton>
      );
    if (cannotType) return null;
    return (
      <>
        {waylandNeeded && (
          <AppButton className="main-btn-secondary" onClick={() => dispatch(openWaylandInputSetup())}>
            {t('linuxInput.grantAccess')}
          </AppButton>
        )}
        {macRefused && (
          <AppButton className="main-btn-secondary" onClick={openMacA11ySettings}>
            {t('accessibility.openSettings')}
          </AppButton>
        )}
        {stuck ? (
          <AppButton className="main-btn-secondary" onClick={() => tutorial.insertDemoForMe()}>
            {text('insertForMe')}
          </AppButton>
        ) : (
          <QuietButton icon={<PlayCircleOutline />} onClick={() => tutorial.showFilm(true)}>
            {t('tutorialModal.activateResource.exercise.showDemo')}
          </QuietButton>
        )}
        {!isInline && canInline && !macRefused && <ModeLink to="inline" />}
        {stuck && isInline && !macRefused && <ModeLink to="hotkey" />}
        {stuck && <DiagnosticsDialog source="tutorial" label={t('diagnostics.button')} />}
      </>
    );
  };

  return (
    <LessonFrame
      topic={
        isDone
          ? t('tutorialModal.aiTyping.lesson.successTitle')
          : text(lesson.symbolStepOpen ? 'symbolStepTitle' : 'title')
      }
      done={isDone}
      headline={headline()}
      stage={
        cannotType ? (
          <StageBox open>
            <AppButton className="main-btn-primary" autoFocus onClick={() => tutorial.insertDemoForMe()}>
              {text('insertForMe')}
            </AppButton>
          </StageBox>
        ) : (
          <PracticeInput done={isDone} dimmed={lesson.hints.bareExpanded} onChanged={setFieldLength} />
        )
      }
      caption={!cannotType && <CaptionLine {...caption} />}
      links={links()}
      note={
        needsKeyTip &&
        shouldShowComboHint(combo, literal) && (
          <CapText {...triggerKeyHintCaps(combo, { isMac: tutorial.platform === 'darwin', t })} />
        )
      }
      footStart={<BackButton />}
      footEnd={<OnwardButton done={isDone} />}
    />
  );
};

export const ExerciseStep = () => (useLesson().filmOpen ? <Film /> : <Practice />);
