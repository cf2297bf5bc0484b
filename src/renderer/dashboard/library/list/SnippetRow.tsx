import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import type { Theme } from '@mui/material/styles';
import type { SystemStyleObject } from '@mui/system';
import { type MouseEvent, memo } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { previewOf } from '#renderer/snippets/previewOf.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { TYPE_LOOKS } from '#renderer/snippets/TypeChoice.tsx';
import { keyCapStyles } from '#renderer/ui/KeyCap.tsx';

export const ROW_HEIGHT = 44;

/** Once for the whole list: styles of their own would cost each row more than all the rest. */
export const rowStyles: SystemStyleObject<Theme> = {
  '& .row': {
    display: 'grid',
    gridTemplateColumns: 'minmax(90px, 1fr) minmax(140px, 2fr) minmax(0, 3fr) 20px',
    alignItems: 'center',
    gap: 2,
    px: 2,
    borderBottom: 1,
    borderColor: 'divider',
  },
  '&.of-teams .row': {
    gridTemplateColumns: 'minmax(90px, 1fr) minmax(120px, 1.6fr) minmax(100px, 1fr) minmax(0, 2fr) 20px',
  },
  '& .snippet': {
    position: 'absolute',
    insetInline: 0,
    height: ROW_HEIGHT,
    cursor: 'pointer',
    contain: 'strict',
    '&:hover': { bgcolor: 'action.hover' },
  },
  '&:focus-visible .snippet[aria-selected="true"]': {
    bgcolor: 'action.hover',
    boxShadow: ({ palette }: Theme) => `inset 3px 0 0 ${palette.primary.main}`,
  },
  '& .clipped': { textAlign: 'left', overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  '& .name': { fontWeight: 700 },
  '& .quiet': { color: 'text.secondary' },
  '& kbd': keyCapStyles,
  '& .icon': { display: 'flex' },
  // The buttons lie over the end of the row that is meant.
  '& .actions': {
    position: 'absolute',
    insetBlock: 0,
    insetInlineEnd: 0,
    opacity: 0,
    display: 'flex',
    alignItems: 'center',
    gap: 0.5,
    px: 1,
    bgcolor: 'background.default',
    // The same colour as the row has then.
    backgroundImage: ({ palette }: Theme) =>
      `linear-gradient(${palette.action.hover}, ${palette.action.hover})`,
  },
  '& .snippet:hover .actions, &:focus-visible .snippet[aria-selected="true"] .actions': { opacity: 1 },
  '& .actions button': {
    display: 'flex',
    p: 0.75,
    border: 0,
    borderRadius: '50%',
    background: 'none',
    color: 'text.secondary',
    cursor: 'pointer',
    '&:hover': { bgcolor: 'action.hover', color: 'text.primary' },
  },
  '& .coming': { height: 10, width: '60%', borderRadius: 0.5, bgcolor: 'action.hover' },
};

const CELL = { role: 'gridcell' };
/** Right-to-left texts keep their order, and their beginning in view. */
const TEXT_CELL = { ...CELL, dir: 'auto' };

interface Props {
  id: string;
  /** The row's place in the whole list. */
  index: number;
  /** Missing while the snippet is still on its way. */
  snippet: Snippet | undefined;
  trigger: string;
  active: boolean;
  ofTeams: boolean;
  mayChange: boolean;
  onOpen(snippet: Snippet, index: number): void;
  onDelete(snippet: Snippet, index: number): void;
}

export const SnippetRow = memo(
  ({ id, index, snippet, trigger, active, ofTeams, mayChange, onOpen, onDelete }: Props) => {
    const t = useTranslate();
    const place = {
      id,
      role: 'row',
      className: 'row snippet',
      style: { top: index * ROW_HEIGHT },
      'aria-rowindex': index + 2,
      'aria-selected': active,
    };
    if (!snippet)
      return (
        <div {...place}>
          <div {...CELL} className="coming" />
          <div {...CELL} className="coming" />
        </div>
      );
    const run = (action: typeof onOpen) => (event: MouseEvent) => {
      event.stopPropagation();
      action(snippet, index);
    };
    const { Icon, text } = TYPE_LOOKS[snippet.type];
    const content = previewOf(snippet);
    return (
      // biome-ignore lint/a11y/noStaticElementInteractions: its role is among the properties
      // biome-ignore lint/a11y/useKeyWithClickEvents: the whole grid has the keys
      <div {...place} onClick={run(onOpen)}>
        <div {...TEXT_CELL} className="clipped" title={trigger}>
          <kbd>{trigger}</kbd>
        </div>
        <div {...TEXT_CELL} className="clipped name" title={snippet.name}>
          {snippet.name}
        </div>
        {ofTeams && (
          <div {...TEXT_CELL} className="clipped quiet" title={snippet.teamName ?? ''}>
            {snippet.teamName}
          </div>
        )}
        <div {...TEXT_CELL} className="clipped quiet" title={content}>
          {content}
        </div>
        <div {...CELL} className="icon quiet" title={t(text)}>
          <Icon titleAccess={t(text)} />
        </div>
        <div {...CELL} className="actions">
          <button
            type="button"
            tabIndex={-1}
            aria-label={`${t(mayChange ? 'common.edit' : 'teams.viewResources')}: ${snippet.name}`}
            onClick={run(onOpen)}
          >
            {mayChange ? <EditOutlined /> : <VisibilityOutlined />}
          </button>
          {mayChange && (
            <button
              type="button"
              tabIndex={-1}
              aria-label={`${t('common.delete')}: ${snippet.name}`}
              onClick={run(onDelete)}
            >
              <DeleteOutlined />
            </button>
          )}
        </div>
      </div>
    );
  },
);
