import CheckCircle from '@mui/icons-material/CheckCircle';
import Box from '@mui/material/Box';
import { type ReactNode, useEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useOnboardingGuide } from '#renderer/dashboard/data/guideStore.ts';
import { DiagnosticsDialog } from '#renderer/dashboard/expansion/diagnostics/DiagnosticsDialog.tsx';
import type { CardProps } from '#renderer/dashboard/library/snippet-form/snippetFormData.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { useCardTurn } from '#renderer/ui/turns.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { CardFrame } from './CardFrame.tsx';
import { FirstExpansionHint } from './FirstExpansionHint.tsx';
import { GuidedTry } from './GuidedTry.tsx';
import { type GuideCardMode, guideCardMode } from './guideCard.ts';
import { OffWarning, useOffWarning } from './OffWarning.tsx';
import { StarterLines } from './StarterLines.tsx';
import { useFirstExpansionHint } from './useFirstExpansionHint.ts';
import { useFreshGuide } from './useFreshGuide.ts';
import { useGuideActions } from './useGuideActions.ts';
import { useLibraryChanges } from './useLibraryChanges.ts';
import { useLinuxHotkeyFlags } from './useLinuxHotkeyFlags.ts';
import { useRetarget } from './useRetarget.ts';

interface Offer {
  title: TextKey;
  body: TextKey;
  cta: TextKey;
  action: 'start' | 'restart';
}

interface Props extends Partial<CardProps> {
  /** Something else on the screen says already that expansion is off. */
  hideOffLine?: boolean;
}

/** The modes that end in the form for a new snippet. */
const OFFERS: Partial<Record<GuideCardMode, Offer>> = {
  start: {
    title: 'onboardingGuide.title',
    body: 'onboardingGuide.body',
    cta: 'onboardingGuide.cta',
    action: 'start',
  },
  resume: {
    title: 'onboardingGuide.resumeTitle',
    body: 'onboardingGuide.resumeBody',
    cta: 'onboardingGuide.resumeCta',
    action: 'start',
  },
  missing: {
    title: 'onboardingGuide.missingTitle',
    body: 'onboardingGuide.missingBody',
    cta: 'onboardingGuide.missingCta',
    action: 'restart',
  },
};

/** Leads to the first snippet of one's own, and notices when it has expanded in another application. */
export const OnboardingGuideCard = ({ hideOffLine = false }: Props) => {
  const t = useTranslate();
  const navigate = useNavigate();
  const { search, pathname } = useLocation();
  const user = useShared((state) => state.usersReducer.user);
  const guide = useOnboardingGuide(user?.id);
  const libraryChanges = useLibraryChanges();
  const isOff = useOffWarning() && !hideOffLine;
  const { busy, failed, begin, dismiss, finish, beginFromHelp } = useGuideActions(user?.id);

  const now = guideCardMode({ guide, user, ...useLinuxHotkeyFlags() });
  // What the user has just pressed on stays until it is saved, and while they are told that it wasn't.
  const shown = useRef(now);
  const hasFailed = failed && guide.unavailable;
  if (!busy && !hasFailed) shown.current = now;
  const mode = shown.current;

  const hint = useFirstExpansionHint(mode === 'legacy');
  const mayShow = useCardTurn('guide', mode === 'legacy' ? hint.isWanted : mode !== 'none');

  const resource = guide.data?.resource ?? null;
  const guided = mode === 'try' ? resource : null;
  useFreshGuide(user?.id, guided, libraryChanges);
  const stopRetarget = useRetarget({ user, guided, libraryChanges, busy });

  const isAskedFor = new URLSearchParams(search).get('guide') === 'start' && Boolean(user?.id);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each time that the address asks for it
  useEffect(() => {
    if (!isAskedFor) return;
    void navigate(pathname, { replace: true });
    void beginFromHelp();
  }, [isAskedFor]);

  if (!user || !mayShow) return null;
  if (mode === 'legacy') return <FirstExpansionHint dismiss={hint.dismiss} />;

  const card = (title: TextKey, children: ReactNode, actions?: ReactNode) => (
    <CardFrame
      stage={mode === 'done' ? undefined : t('onboardingGuide.stage', { current: mode === 'try' ? 3 : 1 })}
      icon={mode === 'done' && <CheckCircle sx={{ color: 'success.main' }} />}
      title={t(title)}
      actions={actions}
      closeLabel={t('common.closeAria')}
      closeDisabled={busy}
      onClose={() => {
        stopRetarget();
        if (mode === 'done') finish('close');
        else void dismiss();
      }}
    >
      {children}
      {hasFailed && (
        <Box role="alert" sx={{ mt: 1, color: 'error.main' }}>
          {t('onboardingGuide.unavailable')}
        </Box>
      )}
      {mode !== 'done' && isOff && <OffWarning />}
    </CardFrame>
  );

  const offer = OFFERS[mode];
  if (offer) {
    return card(
      offer.title,
      <>
        {t(offer.body)}
        {mode === 'start' && <StarterLines user={user} libraryChanges={libraryChanges} isOff={isOff} />}
      </>,
      <AppButton className="main-btn-primary" busy={busy} onClick={() => void begin(offer.action)}>
        {t(hasFailed ? 'onboardingGuide.retry' : offer.cta)}
      </AppButton>,
    );
  }
  if (mode === 'done') {
    return card(
      'onboardingGuide.doneTitle',
      t('onboardingGuide.doneBody'),
      <>
        <AppButton className="main-btn-secondary" onClick={() => finish('done')}>
          {t('firstExpansion.done')}
        </AppButton>
        <AppButton className="main-btn-primary" onClick={() => finish('tour')}>
          {t('dashboard.discoverFeatures.cta')}
        </AppButton>
      </>,
    );
  }
  if (!resource) return null;
  return card(
    'onboardingGuide.tryTitle',
    <>
      <GuidedTry user={user} snippet={resource} />
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', columnGap: 3, mt: 1 }}>
        <Box role="status" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
          <Box aria-hidden sx={{ width: 8, height: 8, borderRadius: '50%', bgcolor: 'primary.main' }} />
          {t('onboardingGuide.tryWaiting')}
        </Box>
        <DiagnosticsDialog source="guide" />
      </Box>
    </>,
  );
};
