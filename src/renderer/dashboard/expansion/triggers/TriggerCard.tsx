import InfoOutlined from '@mui/icons-material/InfoOutlined';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import Switch from '@mui/material/Switch';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { ChangeEvent, ReactNode } from 'react';
import AppButton from '#renderer/ui/AppButton.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { HotkeyDisplay } from '#renderer/ui/HotkeyDisplay.tsx';

export { HotkeyDisplay };

const TONES = {
  primary: '#30a9d6',
  warning: '#e09a2b',
  success: '#3c9d5c',
  purple: '#8a6fd1',
  danger: '#d6544b',
};

export const TriggerBadge = ({
  label,
  severity = 'warning',
}: {
  label: string;
  severity?: 'warning' | 'info' | 'success';
}) => <Chip size="small" variant="outlined" label={label} color={severity} />;

interface Props {
  icon?: ReactNode;
  iconTone?: keyof typeof TONES;
  title: string;
  description?: string;
  /** The hotkey as the account has it. */
  hotkey?: string;
  onChangeHotkey?(): void;
  changeLabel?: string;
  active: boolean;
  /** Does nothing as things stand, whatever its switch says; the badge tells why. */
  idle?: boolean;
  onToggle(event: ChangeEvent<HTMLInputElement>): void;
  toggleAriaLabel?: string;
  infoTooltip?: string;
  badge?: ReactNode;
  notice?: ReactNode;
  hint?: string;
}

/** A feature that a hotkey starts: what it is, its keys, and whether it acts. */
export const TriggerCard = ({ icon, iconTone = 'primary', title, description, ...props }: Props) => {
  const { idle = false } = props;
  const active = props.active && !idle;
  const { hotkey, onChangeHotkey, changeLabel, onToggle, toggleAriaLabel, infoTooltip } = props;
  return (
    <Box sx={{ py: 1.5 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5 }}>
        {icon && (
          <Box
            aria-hidden
            sx={{
              display: 'grid',
              placeItems: 'center',
              width: 36,
              height: 36,
              borderRadius: '10px',
              color: TONES[iconTone],
              bgcolor: `${TONES[iconTone]}22`,
              opacity: active ? 1 : 0.5,
            }}
          >
            {icon}
          </Box>
        )}
        <Box sx={{ flex: '1 1 220px', minWidth: 0, '& h3, & p': { opacity: active ? 1 : 0.6 } }}>
          <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', columnGap: 1 }}>
            <Typography component="h3" sx={{ fontWeight: 700 }}>
              {title}
            </Typography>
            {props.badge}
          </Box>
          {description && (
            <Typography variant="caption" component="p" color="textSecondary" sx={{ m: 0 }}>
              {description}
            </Typography>
          )}
        </Box>
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5, ml: 'auto' }}>
          <HotkeyDisplay hotkey={appUtils.replaceCtrlWithCommandOnMacOs(hotkey ?? '')} />
          {onChangeHotkey && (
            <AppButton
              className="main-btn-secondary"
              onClick={onChangeHotkey}
              aria-label={`${changeLabel} ${title}`}
            >
              {changeLabel}
            </AppButton>
          )}
          <Switch
            checked={active}
            disabled={idle}
            onChange={onToggle}
            slotProps={{ input: { role: 'switch', 'aria-label': toggleAriaLabel ?? `Toggle ${title}` } }}
          />
          {infoTooltip && (
            <Tooltip title={infoTooltip} placement="top" arrow describeChild>
              <InfoOutlined className="info-icon" tabIndex={0} titleAccess={title} />
            </Tooltip>
          )}
        </Box>
      </Box>
      {props.notice}
      {props.hint && (
        <Typography variant="caption" component="p" sx={{ m: 0, mt: 1, color: 'warning.main' }}>
          {props.hint}
        </Typography>
      )}
    </Box>
  );
};
