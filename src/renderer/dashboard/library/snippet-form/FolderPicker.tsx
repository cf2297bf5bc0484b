import Add from '@mui/icons-material/Add';
import Close from '@mui/icons-material/Close';
import Autocomplete from '@mui/material/Autocomplete';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import TextField from '@mui/material/TextField';
import { type KeyboardEvent, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { getGeneralResourceFolders } from '#renderer/snippets/resourceActions.ts';
import { addResourceFolder } from '#renderer/snippets/resourceFolderActions.ts';
import { singleFlight } from '#shared/singleFlight.ts';
import type { FolderChoice } from './snippetDraft.ts';

const NEW_FOLDER = -1;

export interface FolderPickerHandle {
  /** Takes the name that still stands in the field. Nothing when its folder could not be made. */
  finish(): Promise<FolderChoice | null | undefined>;
}

interface Props {
  folder: FolderChoice | null;
  onChange(folder: FolderChoice | null): void;
  ref?: Ref<FolderPickerHandle>;
}

/** Chooses a folder by name, or makes a new one on the way. */
export const FolderPicker = ({ folder, onChange, ref }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const folders = useDashboard((state) => state.resourcesReducer.generalResourceFolders);
  /** The name typed for a new folder; null while none is being made. */
  const [newName, setNewName] = useState<string | null>(null);
  /** What is typed to find a folder. */
  const [search, setSearch] = useState('');
  const field = useRef<HTMLInputElement>(null);

  useEffect(() => {
    void dispatch(getGeneralResourceFolders({ userId }));
  }, [dispatch, userId]);

  const find = (name: string, list: readonly FolderChoice[] = folders) =>
    list.find((each) => each.name.toLowerCase() === name.trim().toLowerCase());

  const beginsAsTyped = ({ name }: FolderChoice) =>
    search !== '' && name.toLowerCase().startsWith(search.toLowerCase());

  const startNew = (name: string, takesFocus: boolean) => {
    setNewName(name);
    if (takesFocus) setTimeout(() => field.current?.focus(), 10);
  };
  const endNew = () => {
    const isHere = field.current?.parentElement?.contains(document.activeElement);
    setNewName(null);
    // The field for the name goes, and would take the keyboard along.
    if (isHere) setTimeout(() => field.current?.focus(), 10);
  };

  /** Whoever has moved on to another field keeps the keyboard there. */
  const settle = (typed: string, isHere: boolean) => {
    const name = typed.trim();
    if (!name || name === folder?.name) return;
    const existing = find(name);
    if (existing) onChange(existing);
    else startNew(name, isHere);
  };

  const take = (choice: FolderChoice): FolderChoice => {
    endNew();
    onChange(choice);
    return choice;
  };

  const addNew = async (): Promise<FolderChoice | null | undefined> => {
    const name = field.current?.value.trim();
    if (!name || !userId) return folder;
    if (name === folder?.name) {
      endNew();
      return folder;
    }
    const existing = find(name);
    if (existing) return take(existing);
    const reply = await dispatch(addResourceFolder({ name, user_id: userId }));
    if (!reply) return undefined;
    const created = reply.data?.data;
    const choice = take(created?.id ? { id: created.id, name: created.name } : { name });
    const reloaded = await dispatch(getGeneralResourceFolders({ userId }));
    const listed =
      reloaded?.data.data.find(({ id }) => id === created?.id) ?? find(name, reloaded?.data.data);
    return listed ? take(listed) : choice;
  };
  const latest = useRef(addNew);
  latest.current = addNew;
  /** Enter pressed twice makes one folder. */
  const [finish] = useState(() => singleFlight(() => latest.current()));
  useImperativeHandle(ref, () => ({ finish }), [finish]);

  if (newName !== null) {
    const onKeyDown = (event: KeyboardEvent) => {
      if ((event.key !== 'Enter' && event.key !== 'Escape') || event.nativeEvent.isComposing) return;
      event.preventDefault();
      event.stopPropagation();
      if (event.key === 'Enter') void finish();
      else endNew();
    };
    return (
      <TextField
        fullWidth
        label={t('manageResources.addNewFolder')}
        placeholder={t('manageResources.enterFolderName')}
        value={newName}
        inputRef={field}
        onChange={({ target }) => setNewName(target.value)}
        onKeyDown={onKeyDown}
        slotProps={{
          input: {
            endAdornment: (
              <Box sx={{ display: 'flex', mr: -1 }}>
                <IconButton size="small" aria-label={t('common.add')} onClick={() => void finish()}>
                  <Add />
                </IconButton>
                <IconButton size="small" aria-label={t('common.cancel')} onClick={endNew}>
                  <Close />
                </IconButton>
              </Box>
            ),
          },
        }}
      />
    );
  }

  const addEntry: FolderChoice = { id: NEW_FOLDER, name: t('manageResources.addNewFolder') };
  return (
    <Autocomplete<FolderChoice, false, false, true>
      freeSolo
      forcePopupIcon
      // Enter takes the folder whose name has been begun; any other name is a new one.
      autoHighlight={folders.some(beginsAsTyped)}
      options={[...folders, addEntry]}
      value={folder}
      onInputChange={(_, typed, reason) => setSearch(reason === 'input' ? typed.trim() : '')}
      getOptionLabel={(option) => (typeof option === 'string' ? option : option.name)}
      getOptionKey={(option) => (typeof option === 'string' ? option : (option.id ?? option.name))}
      isOptionEqualToValue={(option, value) => typeof value !== 'string' && option.name === value.name}
      filterOptions={(options, { inputValue }) =>
        options
          .filter(
            ({ id, name }) =>
              id === NEW_FOLDER ||
              inputValue === folder?.name ||
              name.toLowerCase().includes(inputValue.trim().toLowerCase()),
          )
          .sort((one, other) => Number(beginsAsTyped(other)) - Number(beginsAsTyped(one)))
      }
      onChange={(_, choice) => {
        if (typeof choice === 'string')
          settle((find(choice) ?? folders.find(beginsAsTyped))?.name ?? choice, true);
        else if (choice?.id === NEW_FOLDER) startNew('', true);
        else onChange(choice);
      }}
      onBlur={({ target }) => settle((target as HTMLInputElement).value, false)}
      renderInput={(params) => (
        <TextField {...params} inputRef={field} label={t('manageResources.resourceFolderOptional')} />
      )}
    />
  );
};
