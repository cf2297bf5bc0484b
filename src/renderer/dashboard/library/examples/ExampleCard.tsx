/** One example of a list: a press anywhere opens it. */
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import type { KeyboardEvent, ReactNode } from 'react';
import type { ResourceExample } from '#renderer/dashboard/data/exampleRecords.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { previewOf } from '#renderer/snippets/previewOf.ts';
import { TYPE_LOOKS } from '#renderer/snippets/TypeChoice.tsx';
import LineClampText from '#renderer/ui/LineClampText.tsx';

interface Props {
  example: ResourceExample;
  className: string;
  onOpen(): void;
  /** Stands beside the example's type. */
  chips?: ReactNode;
  actions: ReactNode;
}

export const ExampleCard = ({ example, className, onOpen, chips, actions }: Props) => {
  const t = useTranslate();
  const { name, type, tag } = example;
  const openWithEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.target !== event.currentTarget) return;
    // Else the dialog's first field hears the same press.
    event.preventDefault();
    onOpen();
  };
  return (
    <Box
      component="li"
      className={className}
      tabIndex={0}
      aria-label={name}
      onClick={onOpen}
      onKeyDown={openWithEnter}
      sx={{
        display: 'grid',
        gridTemplateRows: 'auto auto 1fr auto',
        gap: 1,
        p: 2,
        border: 1,
        borderColor: 'divider',
        borderRadius: 1,
        cursor: 'pointer',
        '&:hover': { bgcolor: 'action.hover' },
        '&:focus-visible': { outline: '2px solid', outlineColor: 'primary.main', outlineOffset: 2 },
      }}
    >
      <Box dir="auto" sx={{ fontSize: '1.6rem', fontWeight: 700, overflowWrap: 'anywhere' }}>
        {name}
      </Box>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75 }}>
        <Chip size="small" color="primary" variant="outlined" label={t(TYPE_LOOKS[type].text)} />
        {chips}
        {tag.map((text) => (
          <Chip key={text} size="small" label={text} title={text} />
        ))}
      </Box>
      <Box dir="auto" sx={{ color: 'text.secondary' }}>
        <LineClampText text={previewOf(example)} lines={3} />
      </Box>
      <Box
        onClick={(event) => event.stopPropagation()}
        sx={{ display: 'flex', alignItems: 'center', justifyContent: 'flex-end', gap: 1, mt: 0.5 }}
      >
        {actions}
      </Box>
    </Box>
  );
};
