import ChevronLeft from '@mui/icons-material/ChevronLeft';
import ChevronRight from '@mui/icons-material/ChevronRight';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import { useTranslate } from '#renderer/foundation/translation.tsx';

interface Props {
  /** With the page's number. */
  label: string;
  /** From 0. */
  page: number;
  pages: number;
  onPage(page: number): void;
}

/** For lists of cards, which have no grid with a pager of its own. */
export const CardPager = ({ label, page, pages, onPage }: Props) => {
  const t = useTranslate();
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.5, color: 'text.secondary' }}>
      <span role="status">{label}</span>
      <IconButton
        size="small"
        aria-label={t('tutorialModal.buttons.previous')}
        disabled={page <= 0}
        onClick={() => onPage(page - 1)}
      >
        <ChevronLeft />
      </IconButton>
      <IconButton
        size="small"
        aria-label={t('common.next')}
        disabled={page + 1 >= pages}
        onClick={() => onPage(page + 1)}
      >
        <ChevronRight />
      </IconButton>
    </Box>
  );
};
