import CodeIcon from '@mui/icons-material/Code';
import Subject from '@mui/icons-material/Subject';
import Terminal from '@mui/icons-material/Terminal';
import Box from '@mui/material/Box';
import ToggleButton from '@mui/material/ToggleButton';
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup';
import { type ComponentType, useRef } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { visuallyHidden } from '#renderer/ui/visuallyHidden.ts';
import type { SnippetType } from '#shared/records.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { useOneTabStop } from './editor/useOneTabStop.ts';

export const TYPE_LOOKS: Record<
  SnippetType,
  { Icon: ComponentType<{ titleAccess?: string }>; text: TextKey }
> = {
  text: { Icon: Subject, text: 'manageResources.filterPlainText' },
  code: { Icon: CodeIcon, text: 'manageResources.filterCode' },
  terminal: { Icon: Terminal, text: 'manageResources.filterTerminal' },
};

const TYPES = Object.entries(TYPE_LOOKS) as [SnippetType, (typeof TYPE_LOOKS)['text']][];

interface Props<Value> {
  value: Value;
  onChange(value: Value): void;
  /** A first choice that stands for every type; the others then need names only where there is room. */
  all?: Value;
  disabled?: boolean | undefined;
}

const NARROW = '@media (max-width: 1440px)';
/** The same for a choice in the head of a dialog. */
const NARROW_HEAD = '@container (max-width: 780px)';

export const TypeChoice = <Value extends string = SnippetType>({
  value,
  onChange,
  all,
  disabled = false,
}: Props<Value>) => {
  const t = useTranslate();
  const group = useRef<HTMLDivElement>(null);
  const tabStop = useOneTabStop(group);
  return (
    <ToggleButtonGroup
      ref={group}
      {...tabStop}
      exclusive
      disabled={disabled}
      value={value}
      aria-label={
        disabled
          ? t('manageResources.resourceTypeSelectDisabledAria', { value })
          : t('manageResources.resourceType')
      }
      onChange={(_, next: Value | null) => next && onChange(next)}
    >
      {all && <ToggleButton value={all}>{t('manageResources.filterAll')}</ToggleButton>}
      {TYPES.map(([type, { Icon, text }]) => (
        <ToggleButton key={type} value={type} title={t(text)}>
          <Icon />
          <Box component="span" sx={{ [all ? NARROW : NARROW_HEAD]: visuallyHidden }}>
            {t(text)}
          </Box>
        </ToggleButton>
      ))}
    </ToggleButtonGroup>
  );
};
