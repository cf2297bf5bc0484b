import MailOutlined from '@mui/icons-material/MailOutlined';
import Badge from '@mui/material/Badge';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Popover from '@mui/material/Popover';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useLocation } from 'react-router';
import type { Invitation } from '#renderer/dashboard/data/companyRecords.ts';
import { getUserInvitations, updateInvitation } from '#renderer/dashboard/data/invitationActions.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { refreshSharedTeams } from '#renderer/dashboard/data/teamActions.ts';
import { getUser } from '#renderer/foundation/actions/authActions.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { useLiveEvents } from '../events/liveEvents.ts';

interface BlockProps {
  invitation: Invitation;
  busy: boolean;
  onAnswer(status: 'ACCEPTED' | 'DECLINED'): void;
}

const Block = ({ invitation: { type, companyId, company, team }, busy, onAnswer }: BlockProps) => {
  const t = useTranslate();
  return (
    <Box
      component="li"
      sx={{ py: 2, borderTop: 1, borderColor: 'divider', '&:first-of-type': { border: 0 } }}
    >
      <Typography variant="body2" color="textSecondary">
        {t(type === 'COMPANY' ? 'invitations.toCompany' : 'invitations.toTeam')}
      </Typography>
      <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
        <bdi>{companyId ? company?.name : team?.name}</bdi>
      </Typography>
      <Typography variant="body2" color="textSecondary" sx={{ overflowWrap: 'anywhere' }}>
        {t(company ? 'invitations.companyEmail' : 'invitations.teamLeader')}
        <bdi>{company ? company.email : team?.email}</bdi>
      </Typography>
      <Box sx={{ display: 'flex', gap: 1.5, mt: 1.5 }}>
        <AppButton className="main-btn-primary" disabled={busy} onClick={() => onAnswer('ACCEPTED')}>
          {t('invitations.accept')}
        </AppButton>
        <AppButton className="main-btn-secondary" disabled={busy} onClick={() => onAnswer('DECLINED')}>
          {t('invitations.decline')}
        </AppButton>
      </Box>
    </Box>
  );
};

/** The invitations to companies and teams that wait for an answer. Without one there is nothing to see. */
export const InvitationsHubWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { pathname } = useLocation();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const { invitations, updateInvitationLoader, invitationError } = useDashboard(
    (state) => state.invitationsReducer,
  );
  const live = useLiveEvents();
  const { invitationsRefresh } = useSyncExternalStore(live.subscribe, live.state);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [ask, dialog] = useConfirm();
  const path = useRef(pathname);
  path.current = pathname;

  const load = useCallback(() => {
    if (userId && authService.userIsAuthenticated()) {
      void dispatch(getUserInvitations({ userId, status: 'PENDING' }));
    }
  }, [dispatch, userId]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the service has told of another one
  useEffect(load, [load, invitationsRefresh]);

  /** A new membership, role or limit reaches every screen. */
  const follow = useCallback(() => {
    load();
    if (userId) void dispatch(getUser(userId)).catch(() => undefined);
    if (path.current.includes('teams')) dispatch(refreshSharedTeams());
  }, [dispatch, load, userId]);
  useEffect(() => {
    // The invitation was withdrawn meanwhile, or answered elsewhere.
    if (invitationError) follow();
  }, [invitationError, follow]);

  const answer =
    ({ id }: Invitation) =>
    (status: 'ACCEPTED' | 'DECLINED') => {
      const isYes = status === 'ACCEPTED';
      ask({
        title: t(isYes ? 'invitations.acceptConfirm' : 'invitations.declineConfirm'),
        run: () => dispatch(updateInvitation(id, status)),
        after: isYes ? follow : load,
      });
    };

  const rows = Array.isArray(invitations) ? invitations : (invitations.data ?? []);
  const isEmpty = rows.length === 0;
  // The empty list closes, so that the next invitation doesn't open it by itself.
  useEffect(() => {
    if (isEmpty) setAnchor(null);
  }, [isEmpty]);
  return (
    <>
      {!isEmpty && (
        <>
          <Tooltip title={t('invitations.areaTitle')}>
            <IconButton
              size="small"
              aria-label={t('invitations.areaTitle')}
              aria-haspopup="dialog"
              onClick={({ currentTarget }) => setAnchor(currentTarget)}
            >
              <Badge badgeContent={rows.length} color="primary">
                <MailOutlined />
              </Badge>
            </IconButton>
          </Tooltip>
          <Popover
            open={anchor !== null}
            anchorEl={anchor}
            onClose={() => setAnchor(null)}
            anchorOrigin={{ vertical: 'bottom', horizontal: 'right' }}
            transformOrigin={{ vertical: 'top', horizontal: 'right' }}
            slotProps={{
              paper: {
                role: 'dialog',
                'aria-labelledby': 'invitations-title',
                sx: { width: 380, p: 2, pb: 0 },
              },
            }}
          >
            <Typography id="invitations-title" variant="h6" component="h2">
              {t('invitations.collaborationRequests')}
            </Typography>
            <Box component="ul" sx={{ m: 0, p: 0, listStyle: 'none' }}>
              {rows.map((invitation) => (
                <Block
                  key={invitation.id}
                  invitation={invitation}
                  busy={updateInvitationLoader}
                  onAnswer={answer(invitation)}
                />
              ))}
            </Box>
          </Popover>
        </>
      )}
      {dialog}
    </>
  );
};
