import UploadFileOutlined from '@mui/icons-material/UploadFileOutlined';
import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import Typography from '@mui/material/Typography';
import { type DragEvent, useEffect, useRef, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';

interface Props {
  busy: boolean;
  onFile(file: File): void;
  /** One line with the button only, above a preview. */
  small?: boolean;
}

/** A file dropped beside the area would replace the program's page. */
const useNoStrayDrops = () =>
  useEffect(() => {
    const stop = (event: Event) => event.preventDefault();
    for (const name of ['dragover', 'drop']) window.addEventListener(name, stop);
    return () => {
      for (const name of ['dragover', 'drop']) window.removeEventListener(name, stop);
    };
  }, []);

export const FileDrop = ({ busy, onFile, small = false }: Props) => {
  const t = useTranslate();
  const input = useRef<HTMLInputElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const [isOver, setIsOver] = useState(false);
  useNoStrayDrops();
  useEffect(() => {
    if (!small) button.current?.focus();
  }, [small]);

  const drop = (event: DragEvent) => {
    setIsOver(false);
    const [file] = event.dataTransfer.files;
    if (file && !busy) onFile(file);
  };

  return (
    <Box
      onDragOver={() => setIsOver(!busy)}
      onDragLeave={() => setIsOver(false)}
      onDrop={drop}
      sx={{
        cursor: busy ? 'wait' : undefined,
        ...(!small && {
          display: 'grid',
          justifyItems: 'center',
          gap: 1.5,
          px: 3,
          py: 6,
          border: '2px dashed',
          borderColor: isOver ? 'primary.main' : 'divider',
          borderRadius: 2,
          bgcolor: isOver ? 'action.hover' : undefined,
          textAlign: 'center',
        }),
      }}
    >
      {!small && (
        <>
          <Box aria-hidden sx={{ color: 'primary.main', height: 40, '& svg': { fontSize: '4rem' } }}>
            {busy ? <CircularProgress size={36} /> : <UploadFileOutlined />}
          </Box>
          <Typography variant="h6" component="p">
            {t('importSnippets.dropHere')}
          </Typography>
        </>
      )}
      <input
        ref={input}
        type="file"
        hidden
        accept=".csv,.json,.yaml,.yml,.xml,.plist,.txt,.tsv,.textexpander"
        onChange={({ target }) => {
          const [file] = target.files ?? [];
          // The same file again is a new try.
          target.value = '';
          if (file) onFile(file);
        }}
      />
      <AppButton
        ref={button}
        className={small ? 'main-btn-secondary' : 'main-btn-primary'}
        busy={busy}
        onClick={() => input.current?.click()}
      >
        {t('importSnippets.chooseFile')}
      </AppButton>
      {!small && (
        <Typography color="textSecondary" sx={{ maxWidth: 420 }}>
          {t('importSnippets.supportedFormats')}
        </Typography>
      )}
    </Box>
  );
};
