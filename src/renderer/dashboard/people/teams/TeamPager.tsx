import ChevronLeft from '@mui/icons-material/ChevronLeft';
import ChevronRight from '@mui/icons-material/ChevronRight';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { TableQuery } from '#renderer/ui/table/tableQuery.ts';

interface Props {
  query: TableQuery;
  total: number;
  onQuery(change: { page: number }): void;
}

export const TeamPager = ({ query: { page, pageSize }, total, onQuery }: Props) => {
  const t = useTranslate();
  return (
    <Box sx={{ display: 'flex', alignItems: 'center' }}>
      <span aria-live="polite">{`${t('teams.page')} ${page + 1}`}</span>
      <IconButton
        size="small"
        aria-label={`${t('common.back')}: ${t('teams.page')}`}
        disabled={page === 0}
        onClick={() => onQuery({ page: page - 1 })}
      >
        <ChevronLeft />
      </IconButton>
      <IconButton
        size="small"
        aria-label={`${t('common.next')}: ${t('teams.page')}`}
        disabled={(page + 1) * pageSize >= total}
        onClick={() => onQuery({ page: page + 1 })}
      >
        <ChevronRight />
      </IconButton>
    </Box>
  );
};
