import Box from '@mui/material/Box';
import { type FormEvent, useEffect, useState } from 'react';
import type { CompanyUser } from '#renderer/dashboard/data/companyRecords.ts';
import { getCompanyUsers } from '#renderer/dashboard/data/companyUserActions.ts';
import { addTeamUser } from '#renderer/dashboard/data/teamUserActions.ts';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { BasicAutocomplete } from '#renderer/ui/BasicAutocomplete.tsx';
import type { PickerOption } from '#renderer/ui/OptionPicker.tsx';
import type { AddMemberProps } from './AddMember.tsx';

/** Adds people of the company, who are chosen and not typed. */
export const AddColleague = ({ team, changes, onAnswer, onClose }: AddMemberProps) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const userId = user?.id;
  const companyId = companyIdOf(user);
  const [people, setPeople] = useState<CompanyUser[]>();
  const [picked, setPicked] = useState<PickerOption | null>(null);
  const [busy, setBusy] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `changes` makes others free
  useEffect(() => {
    let isCurrent = true;
    const query = { pageSize: -1, orderDirection: 'desc', orderBy: 'created_at' } as const;
    void dispatch(getCompanyUsers({ ...query, userId, companyId, excludeTeamId: team.id })).then((reply) => {
      if (isCurrent) setPeople(reply?.data.data ?? []);
    });
    return () => {
      isCurrent = false;
    };
  }, [dispatch, userId, companyId, team.id, changes]);

  const add = async (event: FormEvent) => {
    event.preventDefault();
    if (busy || !picked?.email) return;
    setBusy(true);
    const whose = { teamId: team.id, companyTeamId: team.id, teamLeaderId: userId, companyId };
    const reply = await dispatch(addTeamUser({ email: String(picked.email), ...whose }, true)).catch(
      () => undefined,
    );
    setBusy(false);
    if (reply) setPicked(null);
    onAnswer(Boolean(reply));
  };

  return (
    <Box
      component="form"
      onSubmit={(event: FormEvent) => void add(event)}
      sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'flex-end', gap: 1.5 }}
    >
      <BasicAutocomplete
        label={t('company.selectUser')}
        options={(people ?? []).filter(({ id }) => id !== team.user_id) as unknown as PickerOption[]}
        loading={!people}
        onFetchMore={() => {}}
        value={picked}
        setValue={setPicked}
        customProp="fullName"
        secondaryCustomProp="email"
        openOnFocus
        sx={{ flex: '1 1 260px' }}
      />
      <AppButton type="submit" className="main-btn-primary" busy={busy}>
        {t('company.addMember')}
      </AppButton>
      <AppButton className="main-btn-secondary" disabled={busy} onClick={onClose}>
        {t('common.cancel')}
      </AppButton>
    </Box>
  );
};
