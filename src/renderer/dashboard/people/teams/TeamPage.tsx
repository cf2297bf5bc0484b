/** One team: its name, the way to its snippets, its members. Or a new one, which has only a name yet. */
import Box from '@mui/material/Box';
import { useCallback, useEffect, useState } from 'react';
import { useNavigate, useParams } from 'react-router';
import { z } from 'zod';
import type { Team } from '#renderer/dashboard/data/teamRecords.ts';
import { useTeamNews } from '#renderer/dashboard/data/useTeamNews.ts';
import { companyIdOf, limitOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { isTransientRequestFailure } from '#renderer/foundation/requestPolicy.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale, useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import { BELOW_LABEL, FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { NewerFields } from '#renderer/ui/form/NewerNotice.tsx';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { useSendOnce } from '#renderer/ui/form/useSendOnce.ts';
import { useVersion } from '#renderer/ui/form/useVersion.ts';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { LimitBar } from '#renderer/ui/QuantityProgressBar.tsx';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import { TeamMembers } from './TeamMembers.tsx';
import { TEAM_KINDS, type TeamKind } from './teamKinds.ts';
import { snippetsOfTeam } from './teamPaths.ts';

const { teamNameMinLength, teamNameMaxLength } = appConfig.validation;

const NAME = {
  teams: z.object({
    name: z
      .string()
      .min(1, says('teams.validationNameRequired'))
      .min(teamNameMinLength, says('teams.validationNameMin'))
      .max(teamNameMaxLength, says('teams.validationNameMax')),
  }),
  company: z.object({ name: z.string().min(1, says('company.teamNameRequired')) }),
};

interface Props {
  kind: TeamKind;
  /** Whoever may not edit the team only reads it. */
  mayEdit: boolean;
}

const NameForm = ({
  kind,
  mayEdit,
  team,
  onSaved,
}: Props & { team: Team | null; onSaved(team: Team): void }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const user = useShared((state) => state.usersReducer.user);
  const { field, values, submit, busy, isDirty } = useFields(NAME[kind], { name: team?.name ?? '' }, 'left');
  const version = useVersion(team, isDirty);
  const sendOnce = useSendOnce();
  const guard = useLeaveGuard(isDirty, team ? {} : { saveLabel: t('common.create') });
  const { type, isCompany, add, update, list, texts } = TEAM_KINDS[kind];

  const save = async ({ name }: { name: string }) => {
    const body = {
      name,
      type,
      email: user?.email,
      user_id: user?.id,
      ...(isCompany && { companyId: companyIdOf(user) }),
    };
    // The client's own rules have said why it failed; what was typed stays.
    const reply = await (team
      ? version.save((seen) => dispatch(update({ name, teamId: team.id, ...seen })))
      : sendOnce(body, (key) => dispatch(add(body, key)))
    ).catch(() => undefined);
    const saved = reply?.data.data;
    if (!saved) return undefined;
    guard.release();
    dispatch(setSnackbarMessage(t(team ? texts.updated : texts.added), 'success'));
    if (team) onSaved(saved);
    else void navigate(`${list}/${saved.id}`, { replace: true });
    return saved;
  };

  return (
    <Box
      component="form"
      noValidate
      {...guard.form(submit(save))}
      sx={{
        display: 'flex',
        flexWrap: 'wrap',
        alignItems: 'flex-start',
        gap: 1.5,
        flex: '1 1 360px',
        maxWidth: 520,
      }}
    >
      <Box sx={{ flex: '1 1 220px' }}>
        {version.newer && <NewerFields newer={version.newer} values={values} />}
        <FormField
          {...field('name')}
          label={t(`${kind}.teamNameLabel`)}
          required
          autoFocus
          autoComplete="off"
          disabled={!mayEdit}
        />
      </Box>
      {mayEdit && (
        <Box sx={{ display: 'flex', gap: 1.5, mt: BELOW_LABEL }}>
          <AppButton type="submit" className={team ? 'main-btn-secondary' : 'main-btn-primary'} busy={busy}>
            {t(team ? 'common.save' : 'common.create')}
          </AppButton>
          {!team && (
            <AppButton className="main-btn-secondary" onClick={() => void navigate(list)}>
              {t('common.cancel')}
            </AppButton>
          )}
        </Box>
      )}
    </Box>
  );
};

export const TeamPage = ({ kind, mayEdit }: Props) => {
  const { t, number } = useLocale();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { teamId = '' } = useParams();
  const id = /^\d+$/.test(teamId) ? Number(teamId) : null;
  const maxSnippets = useShared(({ usersReducer: { user } }) => limitOf(user, 'maxTeamResources'));
  /** Undefined while it loads, null when it could not be read. */
  const [loaded, setLoaded] = useState<Team | null>();
  const { read, list, snippets, texts } = TEAM_KINDS[kind];

  const load = useCallback(async () => {
    if (id === null) return null;
    return (await dispatch(read(id))).data.data;
  }, [dispatch, read, id]);
  const loadOrNot = useCallback(() => load().catch(() => null), [load]);
  useEffect(() => {
    let isShown = true;
    setLoaded(undefined);
    void loadOrNot().then((team) => isShown && setLoaded(team));
    return () => {
      isShown = false;
    };
  }, [loadOrNot]);

  useTeamNews(() => {
    if (id === null) return;
    void load().then(setLoaded, (error) => {
      // Somebody else has deleted the team, or the user is no longer in it.
      if (!isTransientRequestFailure(error)) void navigate(list);
    });
  });

  const team = loaded?.id === id ? loaded : null;
  const back = { label: t(texts.back), onClick: () => void navigate(list) };
  if (id !== null && !team)
    return (
      <>
        <PageHeader title={t(`${kind}.teamName`)} back={back} />
        {loaded === null ? <ErrorState onRetry={() => void loadOrNot().then(setLoaded)} /> : <Loader />}
      </>
    );
  return (
    <>
      <PageHeader title={team ? <bdi>{team.name}</bdi> : t(texts.create)} back={back} />
      <Box
        sx={{
          display: 'flex',
          flexWrap: 'wrap',
          justifyContent: 'space-between',
          // As wide as the members below.
          columnGap: 4,
          maxWidth: 760,
          mb: 4,
        }}
      >
        <NameForm key={team?.id ?? 'new'} kind={kind} mayEdit={mayEdit} team={team} onSaved={setLoaded} />
        {team && (
          <Box sx={{ display: 'grid', alignContent: 'start', gap: 1, mt: 1 }}>
            <LimitBar loading={false} value={team.teamResources} max={maxSnippets ?? 0}>
              {t('manageResources.outOfResources', {
                current: number(team.teamResources),
                max: maxSnippets === undefined ? 'N/A' : number(maxSnippets),
              })}
            </LimitBar>
            {team.teamResources > 0 && (
              <TextLink onClick={() => void navigate(snippetsOfTeam(snippets, team))}>
                {t(`${kind}.viewTeamResources`)}
              </TextLink>
            )}
          </Box>
        )}
      </Box>
      {team && <TeamMembers key={team.id} kind={kind} mayEdit={mayEdit} team={team} />}
    </>
  );
};
