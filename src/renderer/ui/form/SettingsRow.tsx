import Box from '@mui/material/Box';
import Switch from '@mui/material/Switch';
import Typography from '@mui/material/Typography';
import { type ReactNode, useId, useState } from 'react';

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
  /** With a promise the switch stands as it was put until that has settled; then `checked` says what came of it. */
  onChange(checked: boolean): unknown;
  disabled?: boolean;
  /** Where the visible label is too long to be heard. */
  ariaLabel?: string;
}

export const SwitchRow = ({ checked, onChange, disabled, ariaLabel, ...texts }: SwitchProps) => {
  const [saving, setSaving] = useState<{ on: boolean } | null>(null);
  const change = async (on: boolean) => {
    const change = { on };
    setSaving(change);
    try {
      await onChange(on);
    } finally {
      // The switch may have been put elsewhere meanwhile.
      setSaving((latest) => (latest === change ? null : latest));
    }
  };
  return (
    <SettingsRow {...texts}>
      {({ labelId, helpId }) => (
        <Switch
          checked={saving?.on ?? checked}
          disabled={disabled}
          onChange={(_event, on) => void change(on)}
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
};
