import ExpandMore from '@mui/icons-material/ExpandMore';
import ListItemText from '@mui/material/ListItemText';
import ListSubheader from '@mui/material/ListSubheader';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react';
import { type KeyboardEvent, useState } from 'react';
import { productTelemetry } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import {
  type DateChipKey,
  type DateFormat,
  normalizeTandrivelDateFormat,
  TANDRIVEL_DATE_FORMATS,
} from '#shared/snippet/dateChips.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { useTandrivelDateExamples } from './dateExamples.ts';

const DESCRIPTIONS: Record<DateFormat, TextKey> = {
  short: 'manageResources.dateFormatShort',
  medium: 'manageResources.dateFormatMedium',
  long: 'manageResources.dateFormatLong',
  full: 'manageResources.dateFormatFull',
  iso: 'manageResources.dateFormatIso',
};

/** A date placeholder with what it would paste today; a click offers the other ways to write it. */
export const DateChipView = (props: ReactNodeViewProps) => {
  const { node, editor, extension, getPos, updateAttributes } = props;
  const t = useTranslate();
  const examples = useTandrivelDateExamples();
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const chip: DateChipKey = extension.options.dateKey ?? 'today';
  const format: DateFormat = normalizeTandrivelDateFormat(node.attrs.format) ?? 'short';
  const example = examples[chip]?.[format];

  /** Behind the date: a click has selected it, and the next letter would take its place. */
  const goOn = () => {
    setAnchor(null);
    editor.commands.focus((getPos() ?? 0) + node.nodeSize);
  };
  const choose = (next: DateFormat) => {
    if (next !== format) {
      updateAttributes({ format: next === 'short' ? null : next });
      productTelemetry.track('snippet_date_format_chosen', { format: next, chip });
    }
    goOn();
  };
  const open = ({ currentTarget }: { currentTarget: HTMLElement }) => setAnchor(currentTarget);

  return (
    <NodeViewWrapper
      as="span"
      contentEditable={false}
      data-date-chip={chip}
      data-date-format={format}
      className={`placeholder-token placeholder-token--date ${editor.isEditable ? 'placeholder-token--clickable' : ''}`}
      {...(editor.isEditable && {
        role: 'button',
        tabIndex: 0,
        title: t('manageResources.dateFormatHint'),
        'aria-haspopup': 'menu',
        onClick: open,
        onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
          if (event.key !== 'Enter' && event.key !== ' ') return;
          event.preventDefault();
          event.stopPropagation();
          open(event);
        },
      })}
    >
      {node.attrs.label}
      {example && <span className="placeholder-token__example"> · {example}</span>}
      {editor.isEditable && <ExpandMore />}
      {anchor && (
        <Menu
          open
          anchorEl={anchor}
          // Clicks in the menu are none on the chip, though React lets them pass there.
          onClick={(event) => event.stopPropagation()}
          onKeyDown={(event) => event.stopPropagation()}
          onClose={goOn}
          slotProps={{ list: { 'aria-label': t('manageResources.dateFormatTitle'), dense: true } }}
        >
          <ListSubheader sx={{ lineHeight: 2.4, bgcolor: 'transparent' }}>
            {t('manageResources.dateFormatTitle')}
          </ListSubheader>
          {TANDRIVEL_DATE_FORMATS.map((each) => (
            <MenuItem
              key={each}
              selected={each === format}
              autoFocus={each === format}
              onClick={() => choose(each)}
            >
              <ListItemText primary={examples[chip]?.[each]} secondary={t(DESCRIPTIONS[each])} />
            </MenuItem>
          ))}
          <ListSubheader
            sx={{ maxWidth: 260, mt: 0.5, py: 1, typography: 'caption', bgcolor: 'transparent' }}
          >
            {t('manageResources.dateFormatLocaleNote')}
          </ListSubheader>
        </Menu>
      )}
    </NodeViewWrapper>
  );
};
