/** Rows that open by a click anywhere, with one action at their end. */
import Box from '@mui/material/Box';
import { createContext, type ReactNode, useContext } from 'react';
import { type ColumnNeed, leaveOut, useFittingColumns } from '#renderer/ui/table/fittingColumns.ts';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';

const rowStyles = (columns: readonly ColumnNeed[]) => ({
  display: 'grid',
  gridTemplateColumns: columns.map(({ width }) => (width ? `${width}px` : 'minmax(0, 1fr)')).join(' '),
  alignItems: 'center',
  columnGap: 2,
  minHeight: 48,
  px: 2,
  '& > *': { minWidth: 0 },
  '& > :last-child': { justifySelf: 'end' },
});

const Columns = createContext<readonly ColumnNeed[]>([]);

interface RowsProps {
  columns: readonly ColumnNeed[];
  heads: readonly string[];
  children: ReactNode;
}

export const RecordRows = ({ columns, heads, children }: RowsProps) => {
  const { roomRef, without } = useFittingColumns(columns);
  const shown = columns.filter(({ field }) => !without.includes(field));
  return (
    <Box
      ref={roomRef}
      sx={{
        border: 1,
        borderColor: 'divider',
        borderRadius: '16px',
        overflow: 'hidden',
        ...leaveOut(columns, without, '.record'),
      }}
    >
      <Box className="record" sx={{ ...rowStyles(shown), typography: 'caption', color: 'text.secondary' }}>
        {heads.map((head, index) => (
          <span key={head || index}>{head}</span>
        ))}
      </Box>
      <Box component="ul" sx={{ m: 0, p: 0, listStyle: 'none' }}>
        <Columns value={shown}>{children}</Columns>
      </Box>
    </Box>
  );
};

/** The button is as large as its row. */
const opener = {
  display: 'flex',
  alignItems: 'center',
  gap: 1,
  p: 0,
  border: 0,
  background: 'none',
  color: 'inherit',
  font: 'inherit',
  textAlign: 'start',
  cursor: 'pointer',
  '&::after': { content: '""', position: 'absolute', inset: 0 },
  '&:focus-visible': { outline: 'none' },
  '&:focus-visible::after': { outline: '2px solid', outlineColor: 'primary.main', outlineOffset: -2 },
};

interface RowProps {
  title: string;
  onOpen(): void;
  action: { label: string; icon: ReactNode; run(): void };
  /** In bold, with a dot. */
  unread?: boolean;
  /** What stands between the title and the action. */
  children?: ReactNode;
}

export const RecordRow = ({ title, onOpen, action, unread = false, children }: RowProps) => (
  <Box
    component="li"
    className="record"
    sx={{
      ...rowStyles(useContext(Columns)),
      position: 'relative',
      borderTop: 1,
      borderColor: 'divider',
      fontWeight: unread ? 700 : 400,
      '&:hover': { bgcolor: 'action.hover' },
    }}
  >
    <Box component="button" type="button" onClick={onOpen} sx={opener}>
      {unread && (
        <Box
          component="span"
          sx={{ flex: 'none', width: 8, height: 8, borderRadius: '50%', bgcolor: 'primary.main' }}
        />
      )}
      <Box
        component="bdi"
        title={title}
        sx={{ overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' }}
      >
        {title}
      </Box>
    </Box>
    {children}
    <Box sx={{ position: 'relative', zIndex: 1 }}>
      <RowAction label={action.label} of={title} onPress={action.run}>
        {action.icon}
      </RowAction>
    </Box>
  </Box>
);
