import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { Segments } from '#renderer/ui/form/Segments.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { serverText } from '../figures/useReport.ts';
import { ConnectionList } from './ConnectionList.tsx';
import { usePolled } from './usePolled.ts';
import type { WhisperConnection } from './whisperConnections.ts';

const PATH = '/secured/admin/whisper-connections';
const VIEWS = ['tabCount', 'tabWhosOnline'] as const;

interface Props {
  countPath?: string;
}

/** Who has a line for dictation open at this moment. */
const DictationSessionsMonitor = ({ countPath = `${PATH}/count` }: Props) => {
  const t = useTranslate();
  const [view, setView] = useState(0);
  const [count, setCount] = useState<number | null>(null);
  const [countError, setCountError] = useState<string | null>(null);
  const [list, setList] = useState<WhisperConnection[]>([]);
  const [listError, setListError] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  const [recordingOnly, setRecordingOnly] = useState(false);

  usePolled<{ activeConnections?: number }>(
    countPath,
    ({ activeConnections }) => {
      const number = Number(activeConnections);
      setCount(Number.isFinite(number) ? number : 0);
      setCountError(null);
    },
    (error) => setCountError(serverText(error) || t('adminDashboard.whisperSessions.failedToLoadData')),
  );
  usePolled<{ list?: WhisperConnection[] }>(
    view === 1 ? `${PATH}/list` : null,
    (body) => {
      setList(Array.isArray(body.list) ? body.list : []);
      setListError(null);
    },
    (error) => setListError(serverText(error) || t('adminDashboard.whisperSessions.failedToLoadList')),
  );

  const error = (text: string | null) => text && <Typography color="error">{text}</Typography>;
  return (
    <>
      <PageHeader
        title={t('adminDashboard.whisperSessions.title')}
        actions={
          <Segments<number>
            label={t('adminDashboard.whisperSessions.title')}
            segments={VIEWS.map((name, value) => ({
              value,
              name: t(`adminDashboard.whisperSessions.${name}`),
            }))}
            selected={view}
            onChoose={setView}
          />
        }
      />
      {view === 0 ? (
        <Box sx={{ display: 'grid', justifyItems: 'center', gap: 1, py: 8, textAlign: 'center' }}>
          <Box
            sx={{ fontSize: '8rem', fontWeight: 700, lineHeight: 1.1, fontVariantNumeric: 'tabular-nums' }}
          >
            {count ?? '—'}
          </Box>
          <Typography color="textSecondary">{t('adminDashboard.whisperSessions.updatedEvery5')}</Typography>
          {error(countError)}
        </Box>
      ) : (
        <Box sx={{ display: 'grid', gap: 2 }}>
          <Typography color="textSecondary">
            {t('adminDashboard.whisperSessions.listSubtitle')}{' '}
            <Box component="strong" sx={{ color: 'text.primary' }}>
              {count ?? '—'}
            </Box>
          </Typography>
          {error(countError)}
          {error(listError)}
          {!listError && (
            <ConnectionList
              list={list}
              search={search}
              onSearch={setSearch}
              recordingOnly={recordingOnly}
              onRecordingOnly={setRecordingOnly}
            />
          )}
        </Box>
      )}
    </>
  );
};

export default DictationSessionsMonitor;
