import ArrowForward from '@mui/icons-material/ArrowForward';
import InsertDriveFileOutlined from '@mui/icons-material/InsertDriveFileOutlined';
import Box from '@mui/material/Box';
import { KeyCap } from '#renderer/ui/KeyCap.tsx';
import type { Translate } from '#shared/translate.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { importFilm } from './films.ts';
import { useFilm } from './useFilm.ts';

const ROWS = [
  { trigger: ';sig', name: 'signature', width: '82%' },
  { trigger: ';thx', name: 'thanks', width: '54%' },
  { trigger: ';addr', name: 'address', width: '92%' },
  { trigger: ';call', name: 'meeting', width: '66%' },
  { trigger: ';omw', name: 'onMyWay', width: '74%' },
] as const;

const card = { border: 1, borderColor: 'divider', borderRadius: '12px', p: 1.5, fontSize: '1.2rem' };

interface Props {
  t: Translate;
  fileName?: string;
}

/** Line by line a file becomes snippets. */
export const ImportLibraryDemo = ({ t, fileName = 'snippets-export.csv' }: Props) => {
  const count = useFilm(() => importFilm(ROWS.length));
  const text = (name: TextIn<'tutorialModal.importLibrary.demo'>) =>
    t(`tutorialModal.importLibrary.demo.${name}`);
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 2 }}>
      <Box sx={{ ...card, flex: '0 1 170px', minWidth: 0 }}>
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.75 }}>
          <InsertDriveFileOutlined sx={{ fontSize: '1.6rem', color: 'primary.main' }} />
          {text('exportFile')}
        </Box>
        <Box
          component="code"
          sx={{
            display: 'block',
            overflow: 'hidden',
            textOverflow: 'ellipsis',
            whiteSpace: 'nowrap',
            color: 'text.secondary',
            fontSize: '1.1rem',
          }}
        >
          {fileName}
        </Box>
        {ROWS.map(({ trigger, width }, index) => (
          <Box
            key={trigger}
            aria-hidden
            sx={{
              width,
              height: 6,
              mt: 1.25,
              borderRadius: 3,
              bgcolor: index < count ? 'primary.main' : 'divider',
              transition: 'background-color 240ms',
            }}
          />
        ))}
      </Box>
      <ArrowForward
        key={count}
        aria-hidden
        sx={{
          color: 'primary.main',
          '@keyframes passOn': { from: { transform: 'translateX(-6px)', opacity: 0.3 } },
          animation: 'passOn 300ms ease-out',
          '@media (prefers-reduced-motion: reduce)': { animation: 'none' },
          '[dir=rtl] &': { scale: '-1 1' },
        }}
      />
      <Box sx={{ ...card, flex: 1, minWidth: 0 }}>
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75, mb: 0.5 }}>
          {text('preview')}
          <Box component="span" sx={{ color: 'text.secondary' }}>
            · {text('example')}
          </Box>
        </Box>
        {ROWS.map(({ trigger, name }, index) => (
          <Box
            key={trigger}
            sx={{
              display: 'grid',
              gridTemplateColumns: '72px 1fr',
              alignItems: 'center',
              minHeight: 26,
              visibility: index < count ? 'visible' : 'hidden',
              opacity: index < count ? 1 : 0,
              transition: 'opacity 240ms',
            }}
          >
            <span dir="ltr">
              <KeyCap>{trigger}</KeyCap>
            </span>
            {text(name)}
          </Box>
        ))}
      </Box>
    </Box>
  );
};
