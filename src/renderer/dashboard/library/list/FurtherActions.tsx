import MoreVert from '@mui/icons-material/MoreVert';
import IconButton from '@mui/material/IconButton';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import Tooltip from '@mui/material/Tooltip';
import useMediaQuery from '@mui/material/useMediaQuery';
import { useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';

export interface FurtherAction {
  label: string;
  hint?: string;
  run(): void;
  busy?: boolean;
  /** The action has its place elsewhere as long as there is room. */
  onlyInMenu?: boolean;
}

/** Narrower windows need the line for what is used every day. */
export const ROOMY = '(min-width: 1100px)';

/** What a library offers besides new snippets: buttons in a row, or a menu. */
export const FurtherActions = ({ actions }: { actions: FurtherAction[] }) => {
  const t = useTranslate();
  const isRoomy = useMediaQuery(ROOMY, { noSsr: true });
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);

  if (isRoomy) {
    return actions
      .filter(({ onlyInMenu }) => !onlyInMenu)
      .map(({ label, hint, run, busy = false }) => (
        <Tooltip key={label} title={busy ? '' : hint} describeChild>
          <AppButton className="main-btn-secondary" busy={busy} onClick={run}>
            {label}
          </AppButton>
        </Tooltip>
      ));
  }
  return (
    <>
      <IconButton
        aria-label={t('dashboard.moreActions')}
        aria-haspopup="menu"
        aria-expanded={Boolean(anchor)}
        onClick={({ currentTarget }) => setAnchor(currentTarget)}
      >
        <MoreVert />
      </IconButton>
      <Menu anchorEl={anchor} open={Boolean(anchor)} onClose={() => setAnchor(null)}>
        {actions.map(({ label, run, busy = false }) => (
          <MenuItem
            key={label}
            disabled={busy}
            onClick={() => {
              setAnchor(null);
              run();
            }}
          >
            {label}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
};
