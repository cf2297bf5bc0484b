/** The keyboard self-test's screen. It exists in test mode only, and speaks English to those who test. */
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import LinearProgress from '@mui/material/LinearProgress';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useCallback, useEffect, useRef, useState } from 'react';
import { ask, listen, windowBridge } from '#renderer/foundation/bridge.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import type { SweepConfig } from '#shared/selfTest.ts';
import { runQuickLayoutCheck, type SweepDisplayRow } from './quickCheck.ts';
import { QUICK_CHECK_LAYOUTS } from './quickCheckLayouts.ts';
import { runSweep, switchLayout } from './sweepRun.ts';
import { newCapture, type RowContext } from './sweepTools.ts';
import { FORBIDDEN_ENGINE_EVENTS } from './verdicts.ts';

const SYSTEMS: Record<string, string> = { win32: 'Windows', linux: 'Linux', darwin: 'macOS' };
const COLORS = { pass: 'success.main', fail: 'error.main', skip: 'text.secondary', steer: 'info.main' };

const KeyboardSweep = () => {
  const platform = windowBridge()?.platform ?? '';
  const field = useRef<HTMLInputElement>(null);
  const context = useRef<RowContext>(null);
  const escaped = useRef<string[]>([]);
  const stopRequested = useRef(false);
  const isRunning = useRef(false);
  const [running, setRunning] = useState(false);
  const [progress, setProgress] = useState<{ i: number; total: number; name: string } | null>(null);
  const [rows, setRows] = useState<SweepDisplayRow[]>([]);
  const [result, setResult] = useState<{ ok: boolean; text: string } | null>(null);
  const [quick, setQuick] = useState(QUICK_CHECK_LAYOUTS[0]!.klid);

  const contextNow = useCallback((): RowContext => {
    context.current ??= {
      field: field.current!,
      platform,
      beacon: { chars: null, demo: null },
      capture: newCapture(),
      events: [],
    };
    return context.current;
  }, [platform]);

  useEffect(() => {
    const ends = [
      listen('ExpansionSuccessNotice', ({ chars, demo }) => {
        contextNow().beacon = { chars: chars ?? null, demo: demo === true };
      }),
      listen('ExecuteResourceRequest', ({ resourceKeyIdentifier, oldClipboard, captureSeq }) =>
        Object.assign(contextNow().capture, { key: resourceKeyIdentifier, oldClipboard, captureSeq }),
      ),
      listen('TriggerAbortNotice', ({ reason }) => {
        contextNow().capture.aborted = reason;
      }),
      listen('TelemetryTrackMessage', ({ event, props }) => {
        if (!isRunning.current) return;
        contextNow().events.push({ event, props });
        if (FORBIDDEN_ENGINE_EVENTS.includes(event)) escaped.current.push(event);
      }),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [contextNow]);

  const begin = () => {
    isRunning.current = true;
    stopRequested.current = false;
    escaped.current = [];
    setRunning(true);
    setResult(null);
  };
  const end = () => {
    isRunning.current = false;
    setRunning(false);
    setProgress(null);
  };

  const start = async (config: SweepConfig) => {
    if (isRunning.current) {
      stopRequested.current = true;
      return;
    }
    begin();
    setRows([]);
    const view = {
      progress: setProgress,
      row: (row: SweepDisplayRow) => setRows((before) => [...before, row]),
      result: setResult,
    };
    const isStopped = () => stopRequested.current;
    await runSweep({ context: contextNow(), isStopped, escapedEvents: escaped.current, view }, config);
    end();
    if (config.autorun) await ask('testSweepDone');
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as soon as the screen is there
  useEffect(() => {
    void ask('testSweepConfig').then((config) => {
      if (config?.autorun) void start(config);
    });
  }, []);

  const startByHand = async () => {
    const config = await ask('testSweepConfig');
    if (config) await start({ ...config, autorun: false });
  };

  const checkOne = async () => {
    const layout = QUICK_CHECK_LAYOUTS.find(({ klid }) => klid === quick);
    if (!layout || isRunning.current) return;
    begin();
    const before = await ask('testOsCurrentLayout');
    const switched = await switchLayout(layout);
    const signal = new AbortController().signal;
    const row = switched.ok
      ? await runQuickLayoutCheck(layout.name, layout.klid, contextNow(), signal)
      : {
          name: layout.name,
          klid: layout.klid,
          category: null,
          inline: false,
          status: 'skip' as const,
          detail: switched.error,
        };
    await ask('testOsResetLayout', before ?? {});
    setRows((others) => [row, ...others]);
    end();
  };

  return (
    <Box component="main" sx={{ display: 'grid', gap: 2, p: 4, maxWidth: 1000, mx: 'auto' }}>
      <Typography component="h1" variant="h4">
        Keyboard self-test · {SYSTEMS[platform] ?? platform}
      </Typography>
      <TextField
        label="Test field"
        inputRef={field}
        helperText="Keys go here while a test runs. Leave keyboard and mouse alone."
        slotProps={{ htmlInput: { autoComplete: 'off', spellCheck: false, dir: 'auto' } }}
      />
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5 }}>
        <AppButton className="main-btn-primary" onClick={() => void startByHand()}>
          {running ? 'Stop after this layout' : 'Test all layouts'}
        </AppButton>
        <TextField
          select
          value={quick}
          disabled={running}
          onChange={({ target }) => setQuick(target.value)}
          slotProps={{ select: { SelectDisplayProps: { 'aria-label': 'One layout' } } }}
          sx={{ width: 260 }}
        >
          {QUICK_CHECK_LAYOUTS.map(({ name, klid }) => (
            <MenuItem key={klid} value={klid}>
              {name}
            </MenuItem>
          ))}
        </TextField>
        <AppButton className="main-btn-secondary" busy={running} onClick={() => void checkOne()}>
          Check this one
        </AppButton>
      </Box>
      {progress && (
        <div role="status">
          {progress.i} of {progress.total}: {progress.name}
          <LinearProgress variant="determinate" value={(100 * progress.i) / progress.total} />
        </div>
      )}
      {result && <Alert severity={result.ok ? 'success' : 'error'}>{result.text}</Alert>}
      <Box component="ul" sx={{ m: 0, p: 0, listStyle: 'none' }}>
        {rows.map(({ name, klid, status, detail }) => (
          <Box
            component="li"
            key={`${name}${klid}`}
            sx={{
              display: 'grid',
              gridTemplateColumns: '220px 60px 1fr',
              gap: 2,
              py: 0.75,
              borderBottom: 1,
              borderColor: 'divider',
            }}
          >
            <strong>{name}</strong>
            <Box component="span" sx={{ color: COLORS[status], fontWeight: 700 }}>
              {status}
            </Box>
            <span>{detail}</span>
          </Box>
        ))}
      </Box>
    </Box>
  );
};

export default KeyboardSweep;
