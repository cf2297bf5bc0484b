import Box from '@mui/material/Box';
import Link from '@mui/material/Link';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { keyCapStyles } from '#renderer/ui/KeyCap.tsx';

const MAX_LISTED = 100;

/** Triggers of the file, as far as there is room. */
export const TriggerChips = ({ triggers, total }: { triggers: readonly string[]; total: number }) => {
  const t = useTranslate();
  const listed = triggers.slice(0, MAX_LISTED);
  if (!listed.length) return null;
  return (
    <Box
      component="ul"
      sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75, m: 0, mt: 1, p: 0, listStyle: 'none' }}
    >
      {listed.map((trigger, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and a file may repeat a trigger
        <li key={index} style={{ maxWidth: '100%' }}>
          <Box component="kbd" dir="auto" sx={keyCapStyles}>
            {trigger}
          </Box>
        </li>
      ))}
      {total > listed.length && (
        <li>{t('importSnippets.andMoreTriggers', { count: total - listed.length })}</li>
      )}
    </Box>
  );
};

interface Props {
  text: string;
  help?: ReactNode;
  triggers: readonly string[];
  total: number;
  open: boolean;
  onToggle(): void;
}

/** One line about some rows, which shows on request which ones they are. */
export const NoteWithTriggers = ({ text, help, triggers, total, open, onToggle }: Props) => {
  const t = useTranslate();
  return (
    <Box component="li" sx={{ py: 0.5 }}>
      {text}{' '}
      {triggers.length > 0 && (
        <Link
          component="button"
          type="button"
          variant="body1"
          sx={{ verticalAlign: 'baseline' }}
          aria-expanded={open}
          onClick={onToggle}
        >
          {t(`importSnippets.${open ? 'hideDetail' : 'showDetail'}`)}
        </Link>
      )}
      {open && (
        <Box sx={{ mb: 1 }}>
          {help && <Typography color="textSecondary">{help}</Typography>}
          <TriggerChips triggers={triggers} total={total} />
        </Box>
      )}
    </Box>
  );
};
