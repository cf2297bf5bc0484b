import Fade from '@mui/material/Fade';
import Paper from '@mui/material/Paper';
import Popper, { type PopperProps } from '@mui/material/Popper';
import type { ReactNode } from 'react';

interface Props {
  /** Nothing: the panel is closed. */
  anchor: Element | null;
  placement: PopperProps['placement'];
  tabIndex?: number;
  children: ReactNode;
}

/** The panel of the information popups. */
export const FloatingPanel = ({ anchor, placement, tabIndex, children }: Props) => (
  <Popper
    className="popper"
    open={Boolean(anchor)}
    anchorEl={anchor}
    placement={placement}
    transition
    tabIndex={tabIndex}
    sx={{ zIndex: 'tooltip' }}
    modifiers={[{ name: 'offset', options: { offset: [0, 8] } }]}
  >
    {({ TransitionProps }) => (
      <Fade {...TransitionProps} timeout={350}>
        <Paper elevation={4} sx={{ maxWidth: 360, px: 2, py: 1.5, overflowWrap: 'anywhere' }}>
          {children}
        </Paper>
      </Fade>
    )}
  </Popper>
);
