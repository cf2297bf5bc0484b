import Box from '@mui/material/Box';
import ToggleButton from '@mui/material/ToggleButton';
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup';
import type { SortOrder } from '#renderer/dashboard/data/usageRows.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { TextKey } from '#shared/translationTable.ts';
import { UsageSortToggle } from './UsageSortToggle.tsx';
import { FEATURE_FILTERS, STATUS_FILTERS } from './usageDisplay.ts';

export interface UsageChoices {
  feature: string;
  status: string;
  sortOrder: SortOrder;
}

interface Props extends UsageChoices {
  onChange(change: Partial<UsageChoices>): void;
}

export const UsageFilterBar = ({ feature, status, sortOrder, onChange }: Props) => {
  const t = useTranslate();
  const buttons = (options: readonly { value: string; labelKey: TextKey }[]) =>
    options.map(({ value, labelKey }) => (
      <ToggleButton key={value} value={value}>
        {t(labelKey)}
      </ToggleButton>
    ));
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1, mb: 2 }}>
      <ToggleButtonGroup
        exclusive
        value={feature}
        onChange={(_event, chosen: string | null) => chosen !== null && onChange({ feature: chosen })}
      >
        {buttons(FEATURE_FILTERS)}
      </ToggleButtonGroup>
      <ToggleButtonGroup
        exclusive
        value={status}
        onChange={(_event, chosen: string | null) => onChange({ status: chosen ?? '' })}
      >
        {buttons(STATUS_FILTERS)}
      </ToggleButtonGroup>
      <Box sx={{ ml: 'auto' }}>
        <UsageSortToggle value={sortOrder} onChange={(order) => onChange({ sortOrder: order })} />
      </Box>
    </Box>
  );
};
