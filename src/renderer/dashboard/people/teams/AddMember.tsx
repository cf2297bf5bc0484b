import Box from '@mui/material/Box';
import { z } from 'zod';
import type { Team } from '#renderer/dashboard/data/teamRecords.ts';
import { addTeamUser } from '#renderer/dashboard/data/teamUserActions.ts';
import { useServerOffers } from '#renderer/dashboard/data/useServerOffers.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { BELOW_LABEL, FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { useFields } from '#renderer/ui/form/useFields.ts';

/** Nothing typed yet is no fault, and no request either. */
const ADDRESS = /^\s*$|^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const form = z.object({ email: z.string().regex(ADDRESS, says('teams.invalidEmail')) });

export interface AddMemberProps {
  team: Team;
  /** Counts the changes of the team's members. */
  changes: number;
  /** Also after a failure: the service may have done it, and only its answer got lost. */
  onAnswer(added: boolean): void;
  onClose(): void;
}

/** Invites an address, then the next one. */
export const AddMember = ({ team, onAnswer, onClose }: AddMemberProps) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { sendsNothing } = useServerOffers();
  const teamLeaderId = useShared((state) => state.usersReducer.user?.id);
  const { field, submit, busy, reset } = useFields(form, { email: '' });

  const add = async ({ email }: { email: string }) => {
    if (!email.trim()) return;
    const reply = await dispatch(addTeamUser({ email, teamId: team.id, teamLeaderId })).catch(
      () => undefined,
    );
    if (reply) reset({ email: '' });
    onAnswer(Boolean(reply));
  };

  return (
    <Box
      component="form"
      noValidate
      onSubmit={submit(add)}
      sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'flex-start', gap: 1.5 }}
    >
      <Box sx={{ flex: '1 1 260px' }}>
        <FormField
          {...field('email')}
          {...(sendsNothing && { helperText: t('invitations.withoutMail') })}
          type="email"
          label={t('teams.typeMemberEmail')}
          required
          autoFocus
          autoComplete="off"
        />
      </Box>
      <Box sx={{ display: 'flex', gap: 1.5, mt: BELOW_LABEL }}>
        <AppButton type="submit" className="main-btn-primary" busy={busy}>
          {t('teams.addMember')}
        </AppButton>
        <AppButton className="main-btn-secondary" disabled={busy} onClick={onClose}>
          {t('common.cancel')}
        </AppButton>
      </Box>
    </Box>
  );
};
