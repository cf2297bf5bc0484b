import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { useTranslate } from '../foundation/translation.tsx';
import { useLeaveDialog } from './useCloseDialog.ts';

interface Props {
  title: string;
  /** What stands beside the title. */
  tools?: ReactNode;
  lead?: ReactNode;
  children?: ReactNode;
  /** Buttons under the content, the main one last. */
  actions?: ReactNode;
  /** In px. */
  width?: number;
  /** As high as the window: the content gets what is left, and the buttons are always in sight. */
  fill?: boolean;
  closeLabel?: string | undefined;
  /** What closing does, in place of just closing the window's dialog. */
  onClose?(): void;
}

/** The common form of the dialogs that the window's modal host shows. */
const filling = {
  display: 'flex',
  flexDirection: 'column',
  // As high as the window leaves it, with the dialog's own padding around it.
  height: 'calc(100vh - 4rem)',
  pt: 0,
};

export const DialogFrame = (props: Props) => {
  const { title, tools, lead, children, actions, width = 640, fill = false, closeLabel, onClose } = props;
  const t = useTranslate();
  const leave = useLeaveDialog();
  const close = onClose ?? leave;
  return (
    <Box sx={{ width: `min(${width}px, 100%)`, mx: 'auto', pt: 2, ...(fill && filling) }}>
      <Box
        component="header"
        sx={{ display: 'flex', alignItems: 'center', gap: 2, minHeight: 40, containerType: 'inline-size' }}
      >
        <Typography
          id="transition-modal-title"
          variant="h4"
          component="h2"
          sx={{ flex: 1, minWidth: 0, textWrap: 'balance' }}
        >
          {title}
        </Typography>
        {tools}
        <IconButton
          aria-label={closeLabel ?? t('common.closeAria')}
          onClick={close}
          sx={{ alignSelf: 'flex-start', mt: 0.25 }}
        >
          <Close />
        </IconButton>
      </Box>
      {lead && (
        <Typography id="transition-modal-description" color="textSecondary" sx={{ mt: 0.5 }}>
          {lead}
        </Typography>
      )}
      <Box
        sx={
          fill
            ? // Room for the rings around what has the keyboard.
              { flex: 1, minHeight: 0, mt: 1, mx: -0.5, px: 0.5, overflowY: 'auto', scrollbarWidth: 'thin' }
            : { mt: 3 }
        }
      >
        {children}
      </Box>
      {actions && (
        <Box
          component="footer"
          sx={{
            display: 'flex',
            flexWrap: 'wrap',
            justifyContent: 'flex-end',
            gap: 1.5,
            ...(fill
              ? { alignItems: 'center', pt: 1.25 }
              : {
                  mt: 2,
                  py: 2,
                  // In a low window the buttons stay in sight, above the editors' own layers.
                  position: 'sticky',
                  bottom: '-2rem',
                  zIndex: 10,
                  bgcolor: 'background.default',
                  // What scrolls below them fades out.
                  '&::before': {
                    content: '""',
                    position: 'absolute',
                    inset: '-16px 0 100%',
                    background: ({ palette }) =>
                      `linear-gradient(transparent, ${palette.background.default})`,
                    pointerEvents: 'none',
                  },
                }),
          }}
        >
          {actions}
        </Box>
      )}
    </Box>
  );
};
