import CheckBox from '@mui/icons-material/CheckBox';
import CheckBoxOutlineBlank from '@mui/icons-material/CheckBoxOutlineBlank';
import Autocomplete from '@mui/material/Autocomplete';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { ResourceFolder } from '#renderer/snippets/snippetRecords.ts';

interface Props {
  folders: ResourceFolder[];
  /** Ids with commas between them, as the service takes them; undefined for any folder. */
  value: string | undefined;
  onChange(value: string | undefined): void;
}

/** Narrows the library to some folders. */
export const ResourceFolderFilter = ({ folders, value = '', onChange }: Props) => {
  const t = useTranslate();
  const [typed, setTyped] = useState('');
  const ids = value.split(',');
  const selected = folders.filter(({ id }) => ids.includes(String(id)));
  const isFull = selected.length >= appConfig.maxSelectedFolders;
  const label = t('manageResources.searchByFolderName');
  return (
    <Autocomplete
      multiple
      disableCloseOnSelect
      options={folders}
      value={selected}
      onChange={(_, next) => onChange(next.map(({ id }) => id).join(',') || undefined)}
      inputValue={typed}
      // A choice leaves the text, so that the next folder of that name is one click away.
      onInputChange={(_, text, reason) => {
        if (reason === 'input' || reason === 'clear' || reason === 'blur') setTyped(text);
      }}
      getOptionLabel={({ name }) => name}
      getOptionKey={({ id }) => id}
      isOptionEqualToValue={(option, chosen) => option.id === chosen.id}
      getOptionDisabled={(option) => isFull && !selected.includes(option)}
      renderOption={({ key, ...props }, { name }, { selected: isChosen }) => (
        <li key={key} {...props} title={name}>
          {isChosen ? (
            <CheckBox color="primary" sx={{ mr: 1 }} />
          ) : (
            <CheckBoxOutlineBlank color="action" sx={{ mr: 1 }} />
          )}
          {name}
        </li>
      )}
      renderValue={(chosen) => (
        <span
          style={{
            maxWidth: 'calc(100% - 32px)',
            overflow: 'hidden',
            textOverflow: 'ellipsis',
            whiteSpace: 'nowrap',
          }}
        >
          {chosen.map(({ name }) => name).join(', ')}
        </span>
      )}
      renderInput={(params) => (
        <TextField
          {...params}
          placeholder={selected.length ? '' : t('manageResources.folders')}
          slotProps={{
            ...params.slotProps,
            htmlInput: { ...params.slotProps.htmlInput, 'aria-label': label, title: label },
          }}
        />
      )}
      sx={{ width: 164, '&& .MuiInputBase-root': { flexWrap: 'nowrap', pl: 2 } }}
    />
  );
};
