import { MessageText } from '../support/MessageText.tsx';

/** Each line begins with what kind of change it is. */
const TAGS = {
  added: '#2e7d32',
  fixed: '#1565c0',
  improved: '#6a1b9a',
  deprecated: '#9a5200',
  removed: '#b3261e',
  other: '#4a5568',
};

const looks = Object.fromEntries(
  Object.entries(TAGS).map(([name, bgcolor]) => [
    `& span.${name}`,
    {
      display: 'inline-block',
      px: 1,
      mr: 0.5,
      borderRadius: '9px',
      bgcolor,
      color: '#fff',
      fontSize: '1.2rem',
      fontWeight: 700,
    },
  ]),
);

export const ReleaseNoteText = ({ html }: { html: string }) => (
  <MessageText html={html} sx={{ ...looks, maxHeight: 'none' }} />
);
