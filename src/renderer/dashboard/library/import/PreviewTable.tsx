import InfoOutlined from '@mui/icons-material/InfoOutlined';
import Box from '@mui/material/Box';
import Checkbox from '@mui/material/Checkbox';
import Table from '@mui/material/Table';
import TableBody from '@mui/material/TableBody';
import TableCell from '@mui/material/TableCell';
import TableHead from '@mui/material/TableHead';
import TableRow from '@mui/material/TableRow';
import Tooltip from '@mui/material/Tooltip';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { keyCapStyles } from '#renderer/ui/KeyCap.tsx';
import { leaveOut, useFittingColumns } from '#renderer/ui/table/fittingColumns.ts';
import { type ImportRow, literalOf } from './importRules.ts';

const CHECKBOX = { field: 'chosen', width: 56, stays: true };
const STATUS = { field: 'status', width: 170, stays: true };
const COLUMNS = [CHECKBOX, { field: 'trigger' }, { field: 'name' }, { field: 'value' }, STATUS];
const SHOWN_ROWS = 40;
const SHOWN_LENGTH = 200;

interface Props {
  rows: readonly ImportRow[];
  importable: number;
  selected: number;
  disabled: boolean;
  onToggle(key: string): void;
  onAll(all: boolean): void;
}

const clipped = { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' } as const;

export const PreviewTable = ({ rows, importable, selected, disabled, onToggle, onAll }: Props) => {
  const t = useTranslate();
  const { roomRef, without } = useFittingColumns(COLUMNS);
  const shown = rows.slice(0, SHOWN_ROWS);
  return (
    <>
      <Table
        ref={roomRef}
        size="small"
        sx={{
          tableLayout: 'fixed',
          '& td, & th': { pl: 0, pr: 2, fontSize: '1.4rem' },
          ...leaveOut(COLUMNS, without, 'tr'),
        }}
      >
        <TableHead>
          <TableRow>
            <TableCell padding="none" sx={{ width: CHECKBOX.width }}>
              <Checkbox
                checked={selected > 0 && selected === importable}
                indeterminate={selected > 0 && selected < importable}
                disabled={disabled || importable === 0}
                onChange={() => onAll(selected < importable)}
                slotProps={{ input: { 'aria-label': t('importSnippets.selectAll') } }}
              />
            </TableCell>
            <TableCell sx={{ width: without.length ? undefined : '22%' }}>
              {t('importSnippets.colTrigger')}
            </TableCell>
            <TableCell sx={{ width: without.length ? undefined : '22%' }}>
              {t('importSnippets.colName')}
            </TableCell>
            <TableCell>{t('importSnippets.colValue')}</TableCell>
            <TableCell sx={{ width: STATUS.width }}>{t('importSnippets.colStatus')}</TableCell>
          </TableRow>
        </TableHead>
        <TableBody>
          {shown.map(({ item, key, status }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a file have no other name, and stay
            <TableRow key={index} hover>
              <TableCell padding="none">
                {(status === 'ok' || status === 'unpicked') && (
                  <Checkbox
                    checked={status === 'ok'}
                    disabled={disabled}
                    onChange={() => onToggle(key)}
                    slotProps={{ input: { 'aria-label': literalOf(item) } }}
                  />
                )}
              </TableCell>
              <TableCell sx={clipped}>
                <Tooltip
                  title={item.written ? t('importSnippets.triggerWas', { trigger: item.written }) : ''}
                >
                  <Box component="kbd" dir="auto" sx={keyCapStyles}>
                    {literalOf(item)}
                    {item.written && ' *'}
                  </Box>
                </Tooltip>
              </TableCell>
              <TableCell dir="auto" sx={clipped}>
                {item.name}
              </TableCell>
              <TableCell dir="auto" sx={{ ...clipped, color: 'text.secondary' }}>
                {item.value.slice(0, SHOWN_LENGTH)}
              </TableCell>
              <TableCell sx={{ color: status === 'ok' ? undefined : 'text.secondary' }}>
                <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.5 }}>
                  {t(`importSnippets.status.${status}`)}
                  {status !== 'ok' && (
                    <Tooltip title={t(`importSnippets.statusHelp.${status}`)} placement="left" arrow>
                      <InfoOutlined tabIndex={0} sx={{ fontSize: '1.6rem' }} />
                    </Tooltip>
                  )}
                </Box>
              </TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
      {rows.length > shown.length && (
        <Box sx={{ p: 1, color: 'text.secondary' }}>
          {t('importSnippets.andMore', { count: rows.length - shown.length })}
        </Box>
      )}
    </>
  );
};
