import Box from '@mui/material/Box';
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { CopySessionId } from './CopySessionId.tsx';
import {
  ageText,
  filterConnections,
  shortId,
  stateOf,
  type WhisperConnection,
} from './whisperConnections.ts';

const COLUMNS = [
  ...['columnUser', 'state', 'columnConnected', 'columnSessionId', 'columnLanguage'],
  ...['columnLocale', 'columnAppVersion', 'columnBilling', 'columnOverlay'],
] as const;
const STATES = ['idle', 'recording', 'closing', 'closed', 'unknown'] as const;

/** Between two lists the ages go on. */
const useClock = (list: unknown) => {
  const [now, setNow] = useState(Date.now);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new list counts from its arrival
  useEffect(() => {
    setNow(Date.now());
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, [list]);
  return now;
};

interface Props {
  list: WhisperConnection[];
  search: string;
  onSearch(text: string): void;
  recordingOnly: boolean;
  onRecordingOnly(on: boolean): void;
}

export const ConnectionList = ({ list, search, onSearch, recordingOnly, onRecordingOnly }: Props) => {
  const t = useTranslate();
  const now = useClock(list);
  const [copied, setCopied] = useState<string | null>(null);
  if (!list.length) return <Typography>{t('adminDashboard.whisperSessions.noActiveConnections')}</Typography>;

  const shown = filterConnections(list, search, recordingOnly);
  const stateName = (state: string) => {
    const known = STATES.find((name) => name === (state || 'unknown'));
    return known ? t(`adminDashboard.whisperSessions.sessionStates.${known}`) : state;
  };
  return (
    <>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 2 }}>
        <SearchField
          value={search}
          onSearch={onSearch}
          label={t('adminDashboard.whisperSessions.searchPlaceholder')}
          sx={{ flex: '1 1 240px', maxWidth: 420 }}
        />
        <FormControlLabel
          control={
            <Checkbox checked={recordingOnly} onChange={({ target }) => onRecordingOnly(target.checked)} />
          }
          label={t('adminDashboard.whisperSessions.filterRecordingOnly')}
        />
        <Box sx={{ ml: 'auto', color: 'text.secondary' }}>
          {shown.length} / {list.length}
        </Box>
      </Box>
      {!shown.length && <Typography>{t('adminDashboard.whisperSessions.noMatchingFilters')}</Typography>}
      {shown.length > 0 && (
        <Box sx={{ overflowX: 'auto', border: 1, borderColor: 'divider', borderRadius: '12px' }}>
          <Box component="table" sx={tableStyles}>
            <thead>
              <tr>
                {COLUMNS.map((name) => (
                  <th key={name} scope="col">
                    {t(`adminDashboard.whisperSessions.${name}`)}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {shown.map((connection, index) => {
                const { connectionId, userId, userEmail, sessionId, connectedAt } = connection;
                const state = stateOf(connection);
                const hasTime = typeof connectedAt === 'number' && Number.isFinite(connectedAt);
                return (
                  // biome-ignore lint/suspicious/noArrayIndexKey: one user may stand there twice without ids
                  <tr key={`${connectionId ?? userId} ${userEmail} ${index}`}>
                    <td>
                      <strong>{userEmail || '—'}</strong>
                      <small>ID {userId}</small>
                    </td>
                    <td>
                      <span className="state" data-state={state.toLowerCase()} title={connectionId}>
                        {stateName(state)}
                      </span>
                    </td>
                    <td title={hasTime ? new Date(connectedAt).toISOString() : undefined}>
                      {ageText(connectedAt, now)}
                    </td>
                    <td>
                      <code>{shortId(sessionId)}</code>
                      {sessionId && (
                        <CopySessionId id={sessionId} isCopied={copied === sessionId} onCopied={setCopied} />
                      )}
                    </td>
                    <td>{connection.language || '—'}</td>
                    <td>{connection.locale || '—'}</td>
                    <td>{connection.appVersion || '—'}</td>
                    <td>{connection.billingOwner || '—'}</td>
                    <td>
                      {t(
                        `adminDashboard.whisperSessions.${connection.overlayOpen === true ? 'overlayYes' : 'overlayNo'}`,
                      )}
                    </td>
                  </tr>
                );
              })}
            </tbody>
          </Box>
        </Box>
      )}
    </>
  );
};

const tableStyles = {
  width: '100%',
  borderCollapse: 'collapse',
  whiteSpace: 'nowrap',
  '& th, & td': { px: 1.5, py: 0.75, textAlign: 'start', borderTop: 1, borderColor: 'divider' },
  '& thead th': { borderTop: 0, typography: 'caption', fontWeight: 700, color: 'text.secondary' },
  '& small': { display: 'block', typography: 'caption', color: 'text.secondary' },
  '& .state::before': {
    content: '""',
    display: 'inline-block',
    width: 8,
    height: 8,
    mr: 1,
    borderRadius: '50%',
    bgcolor: 'text.disabled',
  },
  '& .state[data-state=recording]::before': { bgcolor: 'error.main' },
  '& .state[data-state=closing]::before': { bgcolor: 'warning.main' },
  '& .state[data-state=idle]::before': { bgcolor: 'success.main' },
};
