import CircularProgress from '@mui/material/CircularProgress';
import { type UIEvent, useEffect, useRef, useState } from 'react';
import { resetAutocompleteUsers, searchAutocompleteUsers } from '#renderer/dashboard/data/adminActions.ts';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { totalOf, useAdmin } from '#renderer/dashboard/data/adminStore.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { RecordPicker } from '#renderer/ui/RecordPicker.tsx';

const PAGE_SIZE = 50;
const SEARCH_DELAY_MS = 500;
/** Shorter texts would match nearly everybody. */
const SHORTEST_SEARCH = 3;
/** In px from the end of the list. */
const NEAR_END = 5;

/** The field takes null for "nothing chosen yet". */
const ALL: AdminAccount = { id: 0 };

interface Props {
  /** Null stands for all users. */
  user: AdminAccount | null;
  onChoose(user: AdminAccount | null): void;
}

/** One user or all of them. The list grows as it is scrolled. */
export const UserPicker = ({ user, onChoose }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const found = useAdmin((state) => state.autocompleteUsers);
  const isSearching = useAdmin((state) => state.autocompleteUsersLoader);
  const total = totalOf(useAdmin((state) => state.totalAutocompleteUsers));
  const [typed, setTyped] = useState('');
  const page = useRef(0);
  const allUsers = t('adminDashboard.aiUsage.allUsers');
  const nameOf = ({ id, email, fullName }: AdminAccount) => (id ? email || fullName || '' : allUsers);

  const ask = async (text: string, next: number) => {
    const q = text.trim() && text !== allUsers ? { q: text } : {};
    if (await dispatch(searchAutocompleteUsers({ ...q, page: next, pageSize: PAGE_SIZE })))
      page.current = next;
  };
  // Else the next visit would find only who was looked for in this one.
  useEffect(() => () => void dispatch(resetAutocompleteUsers()), [dispatch]);
  const latest = useRef(ask);
  latest.current = ask;
  useEffect(() => {
    if (typed.trim().length < SHORTEST_SEARCH) return undefined;
    const timer = setTimeout(() => void latest.current(typed, 0), SEARCH_DELAY_MS);
    return () => clearTimeout(timer);
  }, [typed]);

  const loadMore = ({ currentTarget }: UIEvent) => {
    const { scrollHeight, scrollTop, clientHeight } = currentTarget;
    const hasMore = total > 0 ? found.length < total : found.length >= PAGE_SIZE;
    if (hasMore && !isSearching && scrollHeight - scrollTop - clientHeight <= NEAR_END)
      void ask(typed.trim(), page.current + 1);
  };

  const isListed = !user || found.some(({ id }) => id === user.id);
  return (
    <RecordPicker<AdminAccount, true>
      disableClearable
      value={user ?? ALL}
      options={[ALL, ...(isListed ? [] : [user]), ...found]}
      nameOf={nameOf}
      filterOptions={(options) => options}
      onOpen={() => {
        if (!found.length && !isSearching) void ask('', 0);
      }}
      onChoose={(option) => {
        setTyped('');
        onChoose(option.id ? option : null);
      }}
      onInputChange={(_, text, reason) => {
        if (reason === 'input') setTyped(text);
      }}
      slotProps={{ listbox: { onScroll: loadMore } }}
      field={{
        label: t('adminDashboard.aiUsage.user'),
        placeholder: t('adminDashboard.aiUsage.searchUserOrSelectAll'),
      }}
      sign={isSearching && <CircularProgress size={16} />}
      sx={{ flex: '2 1 220px' }}
    />
  );
};
