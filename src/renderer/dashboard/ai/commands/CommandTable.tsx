import BoltOutlined from '@mui/icons-material/BoltOutlined';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Table from '@mui/material/Table';
import TableBody from '@mui/material/TableBody';
import TableCell from '@mui/material/TableCell';
import TableContainer from '@mui/material/TableContainer';
import TableHead from '@mui/material/TableHead';
import TableRow from '@mui/material/TableRow';
import Tooltip from '@mui/material/Tooltip';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { HotkeyDisplay } from '#renderer/ui/HotkeyDisplay.tsx';
import { leaveOut, useFittingColumns } from '#renderer/ui/table/fittingColumns.ts';
import type { AICommand } from '#shared/records.ts';
import { keybindsOf } from './commandKeys.ts';

/** The longest chord stays on one line, however narrow the window. */
const KEYS = { field: 'keys', width: 220 };
const ACTIONS = { field: 'actions', width: 110 };
const COLUMNS = [KEYS, { field: 'name' }, { field: 'command' }, ACTIONS];

const cut = { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' } as const;

/** Looks like the list of snippets. */
const tableStyles = {
  tableLayout: 'fixed',
  '& th': { height: 40, py: 0, typography: 'caption', color: 'text.secondary' },
  '& td': { height: 52, py: 0 },
  '& tr:last-of-type td': { borderBottom: 0 },
} as const;

interface Props {
  commands: readonly AICommand[];
  onEdit(command: AICommand): void;
  onDelete(command: AICommand): void;
}

export const CommandTable = ({ commands, onEdit, onDelete }: Props) => {
  const t = useTranslate();
  const { roomRef, without } = useFittingColumns(COLUMNS);
  const keys = (command: AICommand) =>
    keybindsOf(command).map((keybind) => (
      <Box key={keybind} sx={{ display: 'flex', alignItems: 'center', gap: 0.75 }}>
        <HotkeyDisplay hotkey={appUtils.replaceCtrlWithCommandOnMacOs(keybind)} />
        {command.invokingImediately && (
          <Tooltip title={t('aiCommandsScreen.executedImmediatelyTooltip')}>
            <BoltOutlined color="primary" fontSize="small" aria-hidden={false} />
          </Tooltip>
        )}
      </Box>
    ));

  return (
    <TableContainer ref={roomRef} sx={{ border: 1, borderColor: 'divider', borderRadius: 1.2 }}>
      <Table sx={{ ...tableStyles, ...leaveOut(COLUMNS, without, 'tr') }}>
        <TableHead>
          <TableRow>
            <TableCell width={KEYS.width}>{t('aiCommandsScreen.columnKeybind')}</TableCell>
            <TableCell width={without.length ? undefined : '24%'}>
              {t('aiCommandsScreen.columnName')}
            </TableCell>
            <TableCell>{t('aiCommandsScreen.columnCommand')}</TableCell>
            <TableCell width={ACTIONS.width} align="right">
              {t('aiCommandsScreen.columnActions')}
            </TableCell>
          </TableRow>
        </TableHead>
        <TableBody>
          {commands.map((command) => (
            <TableRow key={command.id} hover>
              <TableCell>{keys(command)}</TableCell>
              <TableCell dir="auto" sx={{ ...cut, textAlign: 'left', fontWeight: 700 }} title={command.name}>
                {command.name || '-'}
              </TableCell>
              <TableCell
                dir="auto"
                sx={{ ...cut, textAlign: 'left', color: 'text.secondary' }}
                title={command.command}
              >
                {command.command || '-'}
              </TableCell>
              <TableCell align="right" sx={{ whiteSpace: 'nowrap' }}>
                <Tooltip title={t('aiCommandsScreen.editTooltip')}>
                  <IconButton
                    aria-label={t('aiCommandsScreen.editCommandAria')}
                    onClick={() => onEdit(command)}
                  >
                    <EditOutlined />
                  </IconButton>
                </Tooltip>
                <Tooltip title={t('aiCommandsScreen.deleteTooltip')}>
                  <IconButton
                    edge="end"
                    aria-label={t('aiCommandsScreen.deleteCommandAria')}
                    onClick={() => onDelete(command)}
                  >
                    <DeleteOutlined />
                  </IconButton>
                </Tooltip>
              </TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
    </TableContainer>
  );
};
