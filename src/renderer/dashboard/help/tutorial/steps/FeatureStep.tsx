/** One of the further steps: what a feature does, how to get there, and its film where there is one. */
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { Fragment, type ReactNode, useState } from 'react';
import { openImport } from '#renderer/dashboard/library/import/openImport.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale, useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { KeyCap } from '#renderer/ui/KeyCap.tsx';
import VideoPlayer from '#renderer/ui/VideoPlayer.tsx';
import { QUICK_ACCESS_HOTKEY } from '#shared/quickAccessHotkey.ts';
import { buildVideoOptions, type TutorialFlowStep } from '#shared/tutorial/tracks.ts';
import { ImportLibraryDemo } from '../demos/ImportLibraryDemo.tsx';
import { BackButton } from './Foot.tsx';
import { FEATURE_TEXTS, type Paragraph } from './featureTexts.ts';
import { QuietButton } from './LessonFrame.tsx';
import { useTutorial } from './useTutorial.ts';

const Pieces = ({ of: pieces }: { of: Paragraph }) => {
  const { t, space } = useLocale();
  const preview = useShared((state) => state.usersReducer.user?.previewHotkey);
  const draw = (piece: Paragraph[number]): ReactNode => {
    if (typeof piece === 'string') return t(`tutorialModal.${piece}`);
    if ('bold' in piece) return <b>{t(`tutorialModal.${piece.bold}`)}</b>;
    const hotkey = piece.keys === 'quickAccess' ? QUICK_ACCESS_HOTKEY : preview;
    const keys = appUtils.replaceAllMacCommandsForTrigger(hotkey);
    return keys ? <KeyCap>{keys}</KeyCap> : t('tutorialModal.activateResource.yourHotkeyFallback');
  };
  const isKey = (piece?: Paragraph[number]) => typeof piece === 'object' && 'keys' in piece;
  return pieces.map((piece, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one sentence never change places
    <Fragment key={index}>
      {index > 0 && (isKey(piece) || isKey(pieces[index - 1]) ? ' ' : space)}
      {draw(piece)}
    </Fragment>
  ));
};

const paragraph = { m: 0, mt: 1.25 };

type Imported = { imported: number; rest: number };

const ImportOutcome = ({ imported, rest }: Imported) => {
  const t = useTranslate();
  return (
    <Box role="status" sx={{ mt: 2, p: 2, borderRadius: '12px', bgcolor: 'action.hover' }}>
      {imported === 0 ? (
        t('tutorialModal.importLibrary.importedNothing')
      ) : (
        <>
          <b>{t('tutorialModal.importLibrary.importedTitle', { count: imported })}</b>
          <br />
          {t('tutorialModal.importLibrary.importedBody')}
          {rest > 0 && ` ${t('tutorialModal.importLibrary.importedRest', { rest })}`}
        </>
      )}
    </Box>
  );
};

export const FeatureStep = ({ step }: { step: TutorialFlowStep }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { handleNext, steps } = useTutorial();
  const [outcome, setOutcome] = useState<Imported | null>(null);
  const text = FEATURE_TEXTS[step.id];
  const video = buildVideoOptions(step);
  const isImport = step.id === 'importLibrary';
  const isLast = step.appStepIndex === steps().length - 1;
  const next = t(isLast ? 'tutorialModal.buttons.finish' : 'tutorialModal.buttons.next');
  if (!text) return null;

  const chooseFile = () =>
    void dispatch(
      openImport({
        onImported: ({ imported, skippedExisting, skippedDuplicate, failed }) =>
          setOutcome({ imported, rest: skippedExisting + skippedDuplicate + failed }),
      }),
    );
  return (
    <>
      <Box sx={{ flex: 1, minHeight: 0, overflow: 'auto', px: 4, pb: 1 }}>
        <Typography
          id="tutorial-title"
          component="h2"
          sx={{ fontSize: '2.2rem', fontWeight: 700, lineHeight: 1.3 }}
        >
          <Pieces of={text.title} />
        </Typography>
        {video && (
          <Box sx={{ mt: 2, borderRadius: '12px', overflow: 'hidden' }}>
            <VideoPlayer options={video} controls={false} />
          </Box>
        )}
        {text.body.map((pieces) => (
          <Typography key={JSON.stringify(pieces)} component="p" sx={paragraph}>
            <Pieces of={pieces} />
          </Typography>
        ))}
        {text.listTitle && (
          <Typography component="p" sx={{ ...paragraph, fontWeight: 700 }}>
            {t(`tutorialModal.${text.listTitle}`)}
          </Typography>
        )}
        {text.list && (
          <Box component="ol" sx={{ mt: 1.25, mb: 0, pl: 2.5, '& li': { mb: 0.75 } }}>
            {text.list.map((pieces) => (
              <li key={JSON.stringify(pieces)}>
                <Pieces of={pieces} />
              </li>
            ))}
          </Box>
        )}
        {text.turn && (
          <Box sx={{ mt: 2.5, p: 2, borderRadius: '12px', bgcolor: 'action.hover' }}>
            <Typography component="h3" sx={{ color: 'info.main', fontWeight: 700, fontSize: '1.4rem' }}>
              {t('tutorialModal.activateResource.interactiveStep')}
            </Typography>
            {text.turn.map((pieces) => (
              <Typography key={JSON.stringify(pieces)} component="p" sx={paragraph}>
                <Pieces of={pieces} />
              </Typography>
            ))}
          </Box>
        )}
        {isImport && (
          <Box sx={{ mt: 2 }}>{outcome ? <ImportOutcome {...outcome} /> : <ImportLibraryDemo t={t} />}</Box>
        )}
      </Box>
      <Box
        component="footer"
        sx={{ display: 'flex', alignItems: 'center', gap: 2.5, height: 72, px: 4, flexShrink: 0 }}
      >
        <BackButton />
        <Box sx={{ flex: 1 }} />
        {isImport && !outcome ? (
          <>
            <QuietButton onClick={handleNext}>{next}</QuietButton>
            <AppButton className="main-btn-primary" onClick={chooseFile}>
              {t('tutorialModal.importLibrary.cta')}
            </AppButton>
          </>
        ) : (
          <AppButton className="main-btn-primary" onClick={handleNext}>
            {next}
          </AppButton>
        )}
      </Box>
    </>
  );
};
