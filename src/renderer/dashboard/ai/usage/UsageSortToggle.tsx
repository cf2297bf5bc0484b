import ArrowDownward from '@mui/icons-material/ArrowDownward';
import ArrowUpward from '@mui/icons-material/ArrowUpward';
import Button from '@mui/material/Button';
import Tooltip from '@mui/material/Tooltip';
import type { SortOrder } from '#renderer/dashboard/data/usageRows.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';

interface Props {
  value: SortOrder;
  onChange(order: SortOrder): void;
}

export const UsageSortToggle = ({ value, onChange }: Props) => {
  const t = useTranslate();
  const isAscending = value === 'ASC';
  const label = t(isAscending ? 'usage.sortOldestFirst' : 'usage.sortNewestFirst');
  return (
    <Tooltip title={t('usage.sortByDate')} describeChild>
      <Button
        startIcon={isAscending ? <ArrowUpward /> : <ArrowDownward />}
        aria-label={`${t('usage.sortByDate')}: ${label}`}
        onClick={() => onChange(isAscending ? 'DESC' : 'ASC')}
        // Its text ends where the list below it ends.
        sx={{ mr: -1, whiteSpace: 'nowrap' }}
      >
        {label}
      </Button>
    </Tooltip>
  );
};
