import Box from '@mui/material/Box';
import type { SxProps, Theme } from '@mui/material/styles';
import { type MouseEvent, useMemo } from 'react';
import { accentColor } from '#renderer/ui/theme.ts';
import { htmlSanitizer } from './htmlSanitizer.ts';

/** A key elsewhere may press a button that it finds by its class, and a message can have any class. */
const onlyByHand = (event: MouseEvent) => {
  if (event.isTrusted) return;
  event.preventDefault();
  event.stopPropagation();
};

/** What somebody else wrote. Whatever its styles say, it stays within its own place. */
export const MessageText = ({ html, sx = {} }: { html: string; sx?: SxProps<Theme> }) => {
  const clean = useMemo(() => ({ __html: htmlSanitizer.sanitize(html) }), [html]);
  return (
    <Box
      dir="auto"
      onClickCapture={onlyByHand}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: cleaned above
      dangerouslySetInnerHTML={clean}
      sx={[
        {
          contain: 'content',
          overflow: 'auto',
          maxHeight: '70vh',
          overflowWrap: 'anywhere',
          // Reports come as plain lines.
          whiteSpace: /<[a-z]/i.test(html) ? 'normal' : 'pre-wrap',
          '& p, & ul, & ol': { my: 0 },
          '& * + p, & * + ul, & * + ol': { mt: 0.75 },
          '& ul, & ol': { pl: 3 },
          '& ul': { listStyle: 'disc' },
          '& h1, & h2, & h3, & h4, & h5, & h6': { typography: 'h6', m: 0 },
          '& pre': { whiteSpace: 'pre-wrap' },
          '& blockquote': { m: 0, my: 1, pl: 2, borderLeft: 3, borderColor: 'divider' },
          '& a': { color: accentColor },
          '& img': { maxWidth: '100%', maxHeight: 480, objectFit: 'contain' },
        },
        ...(Array.isArray(sx) ? sx : [sx]),
      ]}
    />
  );
};
