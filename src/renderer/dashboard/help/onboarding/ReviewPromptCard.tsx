import Check from '@mui/icons-material/Check';
import Close from '@mui/icons-material/Close';
import RateReviewOutlined from '@mui/icons-material/RateReviewOutlined';
import StarRounded from '@mui/icons-material/StarRounded';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Paper from '@mui/material/Paper';
import Typography from '@mui/material/Typography';
import { useEffect, useId, useRef, useState } from 'react';
import { getStatisticsData } from '#renderer/dashboard/data/statisticsActions.ts';
import { realExpansions, statisticsOf } from '#renderer/dashboard/data/statisticsReducer.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import type { UserAccount } from '#renderer/foundation/account.ts';
import { updateUserProperty } from '#renderer/foundation/actions/authActions.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { useCardTurn, useDialogTurn } from '#renderer/ui/turns.ts';
import { type ReviewSite, reviewSites } from './reviewSites.ts';

const MIN_AGE_MS = 7 * 86_400_000;
const MIN_EXPANSIONS = 20;

type Status = 'pending' | 'reviewed' | 'declined';
const isFinal = (status: unknown) => status === 'reviewed' || status === 'declined';

const isOldEnough = (createdAt: string | undefined) =>
  Date.now() - new Date(createdAt ?? Number.NaN).getTime() >= MIN_AGE_MS;

const Prompt = ({ user, sites }: { user: UserAccount; sites: readonly ReviewSite[] }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const titleId = useId();
  const statistics = useDashboard((state) => statisticsOf(state.statisticsReducer, user.id));
  const [wanted, setWanted] = useState(false);
  const [opened, setOpened] = useState<readonly string[]>([]);
  const asked = useRef(false);
  const { id, createdAt, reviewPromptStatus } = user;
  const known = useRef(reviewPromptStatus);
  known.current ||= reviewPromptStatus;

  useEffect(() => {
    if (!id || isFinal(reviewPromptStatus) || isFinal(known.current) || !isOldEnough(createdAt)) return;
    if (!statistics) {
      if (!asked.current) void dispatch(getStatisticsData(id));
      asked.current = true;
      return;
    }
    const expansions = realExpansions(statistics);
    if (expansions < MIN_EXPANSIONS) return;
    setWanted(true);
    track('review_prompt_shown', { expansions });
  }, [id, createdAt, reviewPromptStatus, statistics, dispatch]);

  // In the row of the cards too: it waits for those that help, and the others wait for it.
  const hasPlace = useCardTurn('reviewPrompt', wanted);
  const mayShow = useDialogTurn('reviewPrompt', hasPlace);
  if (!mayShow) return null;

  const record = (status: Status) => {
    if (!id || isFinal(known.current) || known.current === status) return;
    known.current = status;
    void dispatch(updateUserProperty(id, { reviewPromptStatus: status }));
  };
  const visit = ({ key, address }: ReviewSite) => {
    track('review_prompt_clicked', { platform: key, source: 'review_prompt' });
    window.open(address, '_blank', 'noreferrer');
    const now = [...new Set([...opened, key])];
    setOpened(now);
    record(now.length === sites.length ? 'reviewed' : 'pending');
  };
  const close = () => {
    track('review_prompt_declined');
    record(opened.length > 0 || reviewPromptStatus === 'pending' ? 'reviewed' : 'declined');
    setWanted(false);
  };

  const isDone = opened.length === sites.length;
  return (
    <Paper
      role="dialog"
      aria-labelledby={titleId}
      elevation={8}
      sx={{
        position: 'fixed',
        insetInlineEnd: 24,
        bottom: 24,
        zIndex: 'modal',
        width: 340,
        maxWidth: 'calc(100vw - 48px)',
        p: 2.5,
        border: 1,
        borderColor: 'divider',
        borderRadius: '16px',
      }}
    >
      <IconButton
        aria-label={t('reviewPrompt.noThanksButton')}
        onClick={close}
        sx={{ position: 'absolute', top: 6, insetInlineEnd: 6 }}
      >
        <Close />
      </IconButton>
      <Typography id={titleId} variant="h6" sx={{ display: 'flex', gap: 1, pr: 3 }}>
        {isDone ? (
          <StarRounded sx={{ color: 'warning.main' }} />
        ) : (
          <RateReviewOutlined sx={{ color: 'primary.main' }} />
        )}
        {t(isDone ? 'reviewPrompt.celebrationTitle' : 'reviewPrompt.title')}
      </Typography>
      <Typography color="textSecondary" sx={{ mt: 1 }}>
        {t(isDone ? 'reviewPrompt.celebrationBody' : 'reviewPrompt.body')}
      </Typography>
      {!isDone && (
        <Box
          sx={{
            display: 'flex',
            flexWrap: 'wrap',
            gap: 1,
            mt: 2,
            '& .main-btn.opened': { borderColor: 'success.main', color: 'success.main' },
          }}
        >
          {sites.map((site, index) => {
            const isOpened = opened.includes(site.key);
            return (
              <AppButton
                key={site.key}
                className={
                  isOpened ? 'main-btn-secondary opened' : `main-btn-${index === 0 ? 'primary' : 'secondary'}`
                }
                icon={isOpened && <Check />}
                onClick={() => visit(site)}
              >
                {t(site.label)}
              </AppButton>
            );
          })}
        </Box>
      )}
    </Paper>
  );
};

/** Asks those who use the program for a review, once. */
export const ReviewPromptCard = ({ sites = reviewSites }: { sites?: readonly ReviewSite[] }) => {
  const user = useShared((state) => state.usersReducer.user);
  const hasTime = user?.id && user.telemetryConsent && user.resourcesTutorial === true;
  return hasTime && sites.length > 0 ? <Prompt key={user.id} user={user} sites={sites} /> : null;
};
