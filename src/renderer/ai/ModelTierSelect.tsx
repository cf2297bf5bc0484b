import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import { useTranslate } from '#renderer/foundation/translation.tsx';

export type ModelTier = 'rapid' | 'balanced';

interface Props {
  tier: ModelTier;
  onChange(tier: ModelTier): void;
  disabled?: boolean;
}

export const ModelTierSelect = ({ tier, onChange, disabled = false }: Props) => {
  const t = useTranslate();
  return (
    <TextField
      select
      label={t('aiCommandsScreen.modelLabel')}
      value={tier}
      disabled={disabled}
      onChange={({ target }) => onChange(target.value as ModelTier)}
      slotProps={{ htmlInput: { 'aria-label': t('aiCommand.modelTierAria') } }}
      sx={{ minWidth: 160 }}
    >
      <MenuItem value="rapid">{t('aiCommandsScreen.rapidQuality')}</MenuItem>
      <MenuItem value="balanced">{t('aiCommandsScreen.balanced')}</MenuItem>
    </TextField>
  );
};
