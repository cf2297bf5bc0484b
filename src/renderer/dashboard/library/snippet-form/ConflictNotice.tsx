import Typography from '@mui/material/Typography';
import { SnippetView } from '#renderer/snippets/SnippetView.tsx';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { NewerNotice } from '#renderer/ui/form/NewerNotice.tsx';

export const ConflictNotice = ({ newer }: { newer: Snippet }) => (
  <NewerNotice>
    <Typography variant="caption" color="text.secondary">
      {`${newer.prefix ?? ''}${newer.key} · ${newer.name}`}
    </Typography>
    <SnippetView resource={newer} />
  </NewerNotice>
);
