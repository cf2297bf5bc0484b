import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { ImportPreview } from '#renderer/snippets/snippetImport.ts';
import { expandsInsideWords } from '#shared/activationModes.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { type ImportRow, literalOf, reasonGroupsOf } from './importRules.ts';
import { NoteWithTriggers } from './NoteWithTriggers.tsx';

interface Note {
  id: string;
  text: string;
  help?: string;
  triggers: string[];
  total: number;
}

/** What of the file changes on its way, and what stays behind and why. */
export const PreviewNotes = ({ preview, rows }: { preview: ImportPreview; rows: readonly ImportRow[] }) => {
  const t = useTranslate();
  const [open, setOpen] = useState<string | null>(null);

  const of = (status: ImportRow['status']) =>
    rows.filter((row) => row.status === status).map(({ item }) => literalOf(item));
  const note = (id: TextIn<'importSnippets'>, triggers: string[], help?: TextIn<'importSnippets'>): Note[] =>
    triggers.length
      ? [
          {
            id,
            text: t(`importSnippets.${id}`, { count: triggers.length }),
            triggers,
            total: triggers.length,
            ...(help && { help: t(`importSnippets.${help}`) }),
          },
        ]
      : [];
  const changed = preview.items.flatMap((item) =>
    item.written ? [`${item.written} → ${literalOf(item)}`] : [],
  );

  const triggersState = useShared((state) => state.usersReducer.user?.triggersState);
  // A list of corrections counts on whole words: "teh", not the middle of "tehran".
  const bareWords = expandsInsideWords(triggersState)
    ? rows
        .filter(({ item: { prefix, key }, status }) => !prefix && key && status === 'ok')
        .map(({ item }) => literalOf(item))
    : [];

  const notes = [
    ...note('triggersChanged', changed),
    ...note('replacesSamples', preview.replacesSamples),
    ...note('bareWords', bareWords).map((bare) => ({
      ...bare,
      help: t('importSnippets.bareWordsHelp', { setting: t('triggers.activationMode.styleDelimiter') }),
    })),
    ...note('clashExisting', of('existing'), 'clashExistingHelp'),
    ...note('clashDuplicate', of('duplicate'), 'clashDuplicateHelp'),
  ];
  const refused = reasonGroupsOf(preview).map(
    ({ code, count, labels }): Note => ({
      id: code,
      text: t(`importSnippets.reason.${code}`, { count }),
      help: t(`importSnippets.reasonHelp.${code}`),
      triggers: labels,
      total: count,
    }),
  );

  const list = (items: Note[]) => (
    <Box component="ul" sx={{ m: 0, pl: 2.5 }}>
      {items.map(({ id, ...item }) => (
        <NoteWithTriggers
          key={id}
          {...item}
          open={open === id}
          onToggle={() => setOpen(open === id ? null : id)}
        />
      ))}
    </Box>
  );
  return (
    <>
      {notes.length > 0 && list(notes)}
      {refused.length > 0 && (
        <>
          {preview.canImport && (
            <Typography sx={{ mt: 2 }}>
              {t('importSnippets.unconvertible', { count: preview.unconvertible })}
            </Typography>
          )}
          {list(refused)}
        </>
      )}
    </>
  );
};
