import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Modal from '@mui/material/Modal';
import Paper from '@mui/material/Paper';
import Popper from '@mui/material/Popper';
import Typography from '@mui/material/Typography';
import { useEffect, useId, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import type { AppTourStep } from './appTourSteps.ts';

interface Props {
  step: AppTourStep;
  anchor: HTMLElement;
  onMove(direction: 1 | -1): void;
  onEnd(): void;
}

const EDGE = 6;
const GROWS_MS = 500;

/** Where the element stands, also after the window has changed its size. */
const usePlace = (element: HTMLElement) => {
  const [place, setPlace] = useState(() => element.getBoundingClientRect());
  useEffect(() => {
    const measure = () => setPlace(element.getBoundingClientRect());
    // The element may be in a menu that is still growing.
    const shownAt = performance.now();
    const follow = () => {
      measure();
      if (performance.now() - shownAt < GROWS_MS) frame = requestAnimationFrame(follow);
    };
    let frame = requestAnimationFrame(follow);
    window.addEventListener('resize', measure);
    return () => {
      cancelAnimationFrame(frame);
      window.removeEventListener('resize', measure);
    };
  }, [element]);
  return place;
};

/** One step: the page is dimmed but for the element, and the words stand beside it. */
export const TourBubble = ({ step, anchor, onMove, onEnd }: Props) => {
  const t = useTranslate();
  const titleId = useId();
  const textId = useId();
  const { left, top, width, height } = usePlace(anchor);
  const press = { end: onEnd, finish: onEnd, back: () => onMove(-1), more: () => onMove(1) };
  return (
    <Modal open hideBackdrop disableRestoreFocus onClose={onEnd}>
      <Box sx={{ position: 'fixed', inset: 0, outline: 'none' }}>
        <Box
          aria-hidden
          sx={{
            position: 'fixed',
            left: left - EDGE,
            top: top - EDGE,
            width: width + 2 * EDGE,
            height: height + 2 * EDGE,
            borderRadius: '12px',
            outline: 2,
            outlineStyle: 'solid',
            outlineColor: 'primary.main',
            boxShadow: '0 0 0 200vmax rgba(0, 0, 0, 0.5)',
          }}
        />
        <Popper
          open
          disablePortal
          anchorEl={anchor}
          placement={step.side}
          modifiers={[
            { name: 'offset', options: { offset: [0, 16] } },
            { name: 'preventOverflow', options: { padding: 12 } },
          ]}
        >
          <Paper
            role="dialog"
            aria-labelledby={titleId}
            aria-describedby={textId}
            elevation={8}
            sx={{
              position: 'relative',
              width: 'max-content',
              maxWidth: 'min(480px, calc(100vw - 120px))',
              p: 2.5,
              borderRadius: '16px',
            }}
          >
            <IconButton
              aria-label={t('common.closeAria')}
              onClick={onEnd}
              sx={{ position: 'absolute', top: 6, insetInlineEnd: 6 }}
            >
              <Close />
            </IconButton>
            <Typography id={titleId} component="h2" variant="h6" sx={{ pr: 4 }}>
              {step.title}
            </Typography>
            <Typography id={textId} color="textSecondary" sx={{ mt: 1, mb: 2 }}>
              {step.text}
            </Typography>
            <Box sx={{ display: 'flex', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 1 }}>
              {step.buttons.map(({ kind, label }) => {
                const leadsOn = kind === 'more' || kind === 'finish';
                return (
                  <AppButton
                    key={kind}
                    // The keyboard goes on from here.
                    ref={leadsOn ? (button) => button?.focus({ preventScroll: true }) : undefined}
                    className={leadsOn ? 'main-btn-primary' : 'main-btn-secondary'}
                    onClick={press[kind]}
                  >
                    {label}
                  </AppButton>
                );
              })}
            </Box>
          </Paper>
        </Popper>
      </Box>
    </Modal>
  );
};
