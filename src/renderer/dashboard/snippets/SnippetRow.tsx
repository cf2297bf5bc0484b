import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Skeleton from '@mui/material/Skeleton';
import { memo } from 'react';
import { useTranslate } from '../../foundation/translation.tsx';
import { appUtils } from '../../ui/appUtils.ts';
import type { Snippet } from './snippetRecords.ts';
import { KeyCap } from './TriggerPreview.tsx';
import { TYPE_LOOKS } from './TypeChoice.tsx';

export const ROW_HEIGHT = 52;

export const COLUMNS = 'minmax(120px, 1fr) minmax(140px, 1.4fr) minmax(0, 3fr) 44px 80px';

interface Props {
  id: string;
  /** In the whole list. */
  index: number;
  /** Missing while it is still on its way. */
  snippet: Snippet | undefined;
  trigger: string;
  active: boolean;
  onOpen(snippet: Snippet): void;
  onDelete(snippet: Snippet): void;
}

const PREVIEW_LENGTH = 200;
const clipped = { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' };

export const SnippetRow = memo(({ id, index, snippet, trigger, active, onOpen, onDelete }: Props) => {
  const t = useTranslate();
  const look = snippet && TYPE_LOOKS[snippet.type];
  return (
    <Box
      id={id}
      role="row"
      aria-rowindex={index + 2}
      aria-selected={active}
      onClick={() => snippet && onOpen(snippet)}
      sx={{
        position: 'absolute',
        insetInline: 0,
        top: index * ROW_HEIGHT,
        height: ROW_HEIGHT,
        display: 'grid',
        gridTemplateColumns: COLUMNS,
        alignItems: 'center',
        gap: 2,
        px: 2,
        borderBottom: 1,
        borderColor: 'divider',
        cursor: 'pointer',
        '& .actions': { opacity: 0, transition: 'opacity 120ms' },
        '&:hover, [role="grid"]:focus-visible &[aria-selected="true"]': {
          bgcolor: 'action.hover',
          '& .actions': { opacity: 1 },
        },
        '&:last-of-type': { borderBottom: 0 },
      }}
    >
      {!snippet && <Skeleton width="80%" />}
      {!snippet && <Skeleton width="60%" />}
      {snippet && look && (
        <>
          <Box role="gridcell" sx={clipped}>
            <KeyCap>{trigger}</KeyCap>
          </Box>
          <Box role="gridcell" sx={{ ...clipped, fontWeight: 700 }} title={snippet.name}>
            {snippet.name}
          </Box>
          <Box role="gridcell" sx={{ ...clipped, color: 'text.secondary' }}>
            {appUtils.snippetPreviewText(snippet.value.slice(0, 10 * PREVIEW_LENGTH), PREVIEW_LENGTH)}
          </Box>
          <Box
            role="gridcell"
            aria-label={t(look.text)}
            title={t(look.text)}
            sx={{ display: 'flex', color: 'text.secondary' }}
          >
            <look.Icon />
          </Box>
          <Box role="gridcell" className="actions" sx={{ display: 'flex', justifyContent: 'flex-end' }}>
            <IconButton
              size="small"
              tabIndex={-1}
              aria-label={`${t('common.edit')}: ${snippet.name}`}
              onClick={(event) => {
                event.stopPropagation();
                onOpen(snippet);
              }}
            >
              <EditOutlined />
            </IconButton>
            <IconButton
              size="small"
              tabIndex={-1}
              aria-label={`${t('common.delete')}: ${snippet.name}`}
              onClick={(event) => {
                event.stopPropagation();
                onDelete(snippet);
              }}
            >
              <DeleteOutlined />
            </IconButton>
          </Box>
        </>
      )}
    </Box>
  );
});
