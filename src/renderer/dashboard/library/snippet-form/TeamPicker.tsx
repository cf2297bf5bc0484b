import { useEffect, useRef } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { getModalSharedTeams, getModalTeams, resetModalTeams } from '#renderer/dashboard/data/teamActions.ts';
import { teamsOf } from '#renderer/dashboard/data/teamsReducer.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { RecordPicker } from '#renderer/ui/RecordPicker.tsx';
import type { FieldError } from './snippetErrors.ts';
import type { TeamChoice, TeamScope } from './snippetFormData.ts';

interface Props {
  team: TeamChoice | null;
  /** The teams to choose from. A snippet that is saved already has none, and stays in its team. */
  scope: TeamScope | undefined;
  error: FieldError | undefined;
  onChange(team: TeamChoice | null): void;
  /** There is no other team, and the form was opened before anybody knew. */
  onOnly(team: TeamChoice): void;
}

/** The team that a new snippet is for. */
export const TeamPicker = ({ team, scope, error, onChange, onOnly }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const { modalTeams, modalTeamsLoader } = useDashboard((state) => state.teamsReducer);
  const { isShared, company, companyId } = scope ?? {};
  const isFixed = scope === undefined;

  useEffect(() => {
    if (isFixed) return undefined;
    const query = { page: 0, pageSize: -1, orderBy: 'name', orderDirection: 'asc', userId } as const;
    if (isShared) void dispatch(getModalSharedTeams({ ...query, type: 'TEAM' }));
    else if (company)
      void dispatch(
        getModalTeams({ ...query, companyId: companyId ?? undefined, type: 'COMPANY' }, { company }),
      );
    else void dispatch(getModalTeams({ ...query, type: 'TEAM' }, {}));
    return () => void dispatch(resetModalTeams());
  }, [dispatch, isFixed, isShared, company, companyId, userId]);

  const teams = teamsOf(modalTeams);
  const only = teams.length === 1 ? teams[0] : undefined;
  /** Whoever empties the field wants it empty. */
  const isChosen = useRef(team !== null);
  useEffect(() => {
    if (!only || isChosen.current) return;
    isChosen.current = true;
    onOnly({ id: only.id, name: only.name });
  }, [only, onOnly]);

  return (
    <RecordPicker<TeamChoice>
      options={teams}
      loading={modalTeamsLoader}
      value={team}
      disabled={isFixed}
      nameOf={({ name }) => name}
      onChoose={(choice) => onChange(choice && { id: choice.id, name: choice.name })}
      field={{
        label: t('common.selectTeam'),
        required: true,
        error: Boolean(error),
        helperText: error && t(error.key, error.values),
      }}
    />
  );
};
