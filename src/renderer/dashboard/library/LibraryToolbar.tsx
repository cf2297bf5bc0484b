import Refresh from '@mui/icons-material/Refresh';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import Tooltip from '@mui/material/Tooltip';
import type { Ref } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { OrderDirection, ResourceFolder } from '#renderer/snippets/snippetRecords.ts';
import { TypeChoice } from '#renderer/snippets/TypeChoice.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { EVERY_TYPE } from '#shared/snippet/snippetTypes.ts';
import { ResourceFolderFilter } from './ResourceFolderFilter.tsx';
import type { LibraryQuery } from './useSnippetLibrary.ts';

const SORTS: [orderBy: string, direction: OrderDirection, text: string][] = [
  ['name', 'asc', 'manageResources.alphabeticalNameAZ'],
  ['name', 'desc', 'manageResources.alphabeticalNameZA'],
  ['key', 'asc', 'manageResources.alphabeticalKeyAZ'],
  ['key', 'desc', 'manageResources.alphabeticalKeyZA'],
  ['created_at', 'desc', 'manageResources.newestFirst'],
  ['created_at', 'asc', 'manageResources.oldestFirst'],
];

interface Props {
  query: LibraryQuery;
  onChange(change: Partial<LibraryQuery>): void;
  folders: ResourceFolder[];
  onRefresh(): void;
  searchRef: Ref<HTMLInputElement>;
}

export const LibraryToolbar = ({ query, onChange, folders, onRefresh, searchRef }: Props) => {
  const t = useTranslate();
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5, mb: 2 }}>
      <SearchField
        value={query.q}
        onSearch={(q) => onChange({ q })}
        label={t('manageResources.searchByNameOrKey')}
        inputRef={searchRef}
        sx={{ flex: '1 1 240px' }}
      />
      <TypeChoice value={query.type} all={EVERY_TYPE} onChange={(type) => onChange({ type })} />
      {folders.length > 0 && (
        <ResourceFolderFilter
          folders={folders}
          value={query.folderId}
          onChange={(folderId) => onChange({ folderId })}
        />
      )}
      <TextField
        select
        value={`${query.orderBy} ${query.orderDirection}`}
        onChange={({ target }) => {
          const [orderBy, orderDirection] = target.value.split(' ') as [string, OrderDirection];
          onChange({ orderBy, orderDirection });
        }}
        slotProps={{ select: { 'aria-label': t('manageResources.sortResources') } }}
        sx={{ width: 220 }}
      >
        {SORTS.map(([orderBy, direction, text]) => (
          <MenuItem key={text} value={`${orderBy} ${direction}`}>
            {t(text)}
          </MenuItem>
        ))}
      </TextField>
      <Tooltip title={t('manageResources.refreshListTooltip')}>
        <IconButton aria-label={t('manageResources.refreshListTooltip')} onClick={onRefresh}>
          <Refresh />
        </IconButton>
      </Tooltip>
    </Box>
  );
};
