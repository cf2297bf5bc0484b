import FolderOutlined from '@mui/icons-material/FolderOutlined';
import Refresh from '@mui/icons-material/Refresh';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import Tooltip from '@mui/material/Tooltip';
import useMediaQuery from '@mui/material/useMediaQuery';
import type { ReactNode, Ref } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { OrderDirection, ResourceFolder } from '#renderer/snippets/snippetRecords.ts';
import { TypeChoice } from '#renderer/snippets/TypeChoice.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { visuallyHidden } from '#renderer/ui/visuallyHidden.ts';
import { EVERY_TYPE } from '#shared/snippet/snippetTypes.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { ROOMY } from './FurtherActions.tsx';
import { ResourceFolderFilter } from './ResourceFolderFilter.tsx';
import type { LibraryQuery } from './useSnippetLibrary.ts';

const SORTS: [orderBy: string, direction: OrderDirection, text: TextKey][] = [
  ['name', 'asc', 'manageResources.alphabeticalNameAZ'],
  ['name', 'desc', 'manageResources.alphabeticalNameZA'],
  ['key', 'asc', 'manageResources.alphabeticalKeyAZ'],
  ['key', 'desc', 'manageResources.alphabeticalKeyZA'],
  ['created_at', 'desc', 'manageResources.newestFirst'],
  ['created_at', 'asc', 'manageResources.oldestFirst'],
];

/** Where there isn't room for everything the search shares its line with the types only. */
const searchField = {
  flex: '1 1 155px',
  '@container (max-width: 700px)': { flexBasis: 'calc(100% - 250px)' },
};
/** In narrow windows the header's menu holds these buttons. */
const onlyRoomy = { display: 'none', [`@media ${ROOMY}`]: { display: 'inline-flex' } };
const line = {
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 1.5,
  '& > .pair': { alignItems: 'center', gap: 0.5 },
};

/** Marks what stays at the top of the page while the list scrolls. */
export const STAYS = 'stays-in-sight';

interface Props {
  query: LibraryQuery;
  onChange(change: Partial<LibraryQuery>): void;
  /** Only the user's own snippets have folders; `onFolders` opens those themselves. */
  folders?: ResourceFolder[];
  onFolders?(): void;
  /** Further filters. */
  children?: ReactNode;
  onRefresh(): void;
  searchRef: Ref<HTMLInputElement>;
  /** The arrow key goes down from the search. */
  onLeave(): void;
}

export const LibraryToolbar = (props: Props) => {
  const { query, onChange, folders = [], onFolders, children, onRefresh, searchRef, onLeave } = props;
  const t = useTranslate();
  const isRoomy = useMediaQuery(ROOMY, { noSsr: true });
  return (
    <Box
      className={STAYS}
      onKeyDown={(event) => {
        if (event.key !== 'ArrowDown' || !(event.target as HTMLElement).matches('[type="search"]')) return;
        event.preventDefault();
        onLeave();
      }}
      sx={{
        containerType: 'inline-size',
        flex: 'none',
        mt: -1.25,
        py: 1.25,
        // At the page's edge, over its padding.
        position: 'sticky',
        top: -32,
        zIndex: 5,
        bgcolor: 'background.default',
      }}
    >
      <Box sx={line}>
        <SearchField
          value={query.q}
          onSearch={(q) => onChange({ q })}
          label={t('manageResources.searchByNameOrKey')}
          // Further filters leave it little room.
          hint={isRoomy && !children ? undefined : t('common.search')}
          inputRef={searchRef}
          sx={searchField}
        />
        <TypeChoice value={query.type} all={EVERY_TYPE} onChange={(type) => onChange({ type })} />
        {children}
        {onFolders && (
          <Box className="pair" sx={folders.length > 0 ? { display: 'flex' } : onlyRoomy}>
            {folders.length > 0 && (
              <ResourceFolderFilter
                folders={folders}
                value={query.folderId}
                onChange={(folderId) => onChange({ folderId })}
              />
            )}
            <Tooltip title={t('manageResources.foldersManagement')} describeChild>
              <Button onClick={onFolders} sx={{ minWidth: 40, gap: 1, px: 1, ...onlyRoomy }}>
                <FolderOutlined />
                <Box component="span" sx={folders.length > 0 ? visuallyHidden : undefined}>
                  {t('manageResources.folders')}
                </Box>
              </Button>
            </Tooltip>
          </Box>
        )}
        <Box className="pair" sx={{ display: 'flex' }}>
          <TextField
            select
            value={`${query.orderBy} ${query.orderDirection}`}
            onChange={({ target }) => {
              const [orderBy, orderDirection] = target.value.split(' ') as [string, OrderDirection];
              onChange({ orderBy, orderDirection });
            }}
            slotProps={{ select: { 'aria-label': t('manageResources.sortResources') } }}
            sx={{ minWidth: 148 }}
          >
            {SORTS.map(([orderBy, direction, text]) => (
              <MenuItem key={text} value={`${orderBy} ${direction}`}>
                {t(text)}
              </MenuItem>
            ))}
          </TextField>
          <Tooltip title={t('manageResources.refreshListTooltip')}>
            <IconButton
              aria-label={t('manageResources.refreshListTooltip')}
              onClick={onRefresh}
              sx={onlyRoomy}
            >
              <Refresh />
            </IconButton>
          </Tooltip>
        </Box>
      </Box>
    </Box>
  );
};
