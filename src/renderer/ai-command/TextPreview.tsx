import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import Typography from '@mui/material/Typography';
import { memo } from 'react';
import { normalizeClipboardHtmlForPreview } from '#renderer/ai/clipboardHtml.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { RichTextEditor } from '#renderer/snippets/editor/RichTextEditor.tsx';
import type { CommandWindowState } from './commandWindowState.ts';

type Props = Pick<CommandWindowState, 'phase' | 'selection' | 'answer'>;

/** What was marked, and after a run what the AI has made of it. A long text is not drawn anew at each key. */
export const TextPreview = memo(({ phase, selection, answer }: Props) => {
  const t = useTranslate();
  const isRunning = phase === 'running';
  const html = answer ? normalizeClipboardHtmlForPreview(answer.html) : selection?.preview;
  const label = t(answer ? 'aiChat.assistant' : 'aiCommandWindow.selectedText');
  return (
    <Box component="section" sx={{ display: 'flex', flexDirection: 'column', flex: 1, minHeight: 110 }}>
      <Typography component="h2" color="primary" sx={{ m: 0, mb: 0.75, fontSize: '1.3rem', fontWeight: 700 }}>
        {label}
      </Typography>
      <Box
        sx={{
          position: 'relative',
          flex: 1,
          minHeight: 0,
          border: 1,
          borderColor: answer ? 'primary.main' : 'divider',
          borderRadius: 1.2,
        }}
      >
        <Box
          tabIndex={0}
          sx={{
            height: '100%',
            overflowY: 'auto',
            p: 2,
            userSelect: 'text',
            '& .ProseMirror': { ...selection?.font },
            // Other applications' colours and sizes are made for their own paper.
            '& .ProseMirror span': {
              color: 'inherit !important',
              backgroundColor: 'transparent !important',
              font: 'inherit !important',
            },
          }}
        >
          {html ? (
            <RichTextEditor messageValue={html} label={label} preserveWhitespace disabled />
          ) : (
            <Box sx={{ display: 'grid', placeItems: 'center', height: '100%', color: 'text.secondary' }}>
              {t(phase === 'noSelection' ? 'aiCommandWindow.noTextSelected' : 'aiCommandWindow.noOutput')}
            </Box>
          )}
        </Box>
        {isRunning && (
          <Box
            role="status"
            sx={{
              position: 'absolute',
              inset: 0,
              display: 'flex',
              flexDirection: 'column',
              alignItems: 'center',
              justifyContent: 'center',
              gap: 2,
              borderRadius: 'inherit',
              backdropFilter: 'blur(2px) brightness(0.75)',
              fontWeight: 700,
            }}
          >
            <CircularProgress size={44} aria-hidden />
            {t('aiCommandWindow.processing')}
          </Box>
        )}
      </Box>
    </Box>
  );
});
