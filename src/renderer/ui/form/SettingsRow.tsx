import Box from '@mui/material/Box';
import Switch from '@mui/material/Switch';
import Typography from '@mui/material/Typography';
import { type ReactNode, useId } from 'react';

interface Texts {
  label: string;
  /** What the setting does, in one sentence. */
  help?: ReactNode;
}

interface RowProps extends Texts {
  /** The control; it takes its name and description from these ids. */
  children(names: { labelId: string; helpId: string | undefined }): ReactNode;
}

/** One setting: what it is called on the left, the control on the right, below each other in a narrow window. */
export const SettingsRow = ({ label, help, children }: RowProps) => {
  const id = useId();
  const labelId = `${id}label`;
  const helpId = help ? `${id}help` : undefined;
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5, py: 1.5 }}>
      <Box sx={{ flex: '1 1 240px', minWidth: 0 }}>
        <Typography id={labelId} component="div">
          {label}
        </Typography>
        {help && (
          <Typography id={helpId} component="div" variant="caption" color="textSecondary">
            {help}
          </Typography>
        )}
      </Box>
      {children({ labelId, helpId })}
    </Box>
  );
};

interface SwitchProps extends Texts {
  checked: boolean;
  onChange(checked: boolean): void;
  disabled?: boolean;
  /** Where the visible label is too long to be heard. */
  ariaLabel?: string;
}

export const SwitchRow = ({ checked, onChange, disabled, ariaLabel, ...texts }: SwitchProps) => (
  <SettingsRow {...texts}>
    {({ labelId, helpId }) => (
      <Switch
        checked={checked}
        disabled={disabled}
        onChange={(_event, on) => onChange(on)}
        slotProps={{
          input: {
            role: 'switch',
            'aria-describedby': helpId,
            ...(ariaLabel ? { 'aria-label': ariaLabel } : { 'aria-labelledby': labelId }),
          },
        }}
      />
    )}
  </SettingsRow>
);
