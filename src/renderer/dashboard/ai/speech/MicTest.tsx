/** Chooses the microphone for dictation, and shows that it hears. */
import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SYSTEM_DEFAULT_MIC } from '#renderer/speech/micDevice.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import type { TextKey } from '#shared/translationTable.ts';
import { MicMeter } from './MicMeter.tsx';
import { createMicTester, type MicTestState } from './micTester.ts';

interface Props {
  /** The microphone was heard, once a test. */
  onVerified?(): void;
  /** Begins as soon as the microphone may be used; else with the button. */
  autoStart?: boolean;
  showHeader?: boolean;
  hideLabel?: boolean;
  meter?: 'bar' | 'pulse';
  /** Turned off, a test that was started by the button ends. */
  active?: boolean;
}

const STATUS_TEXTS: Record<MicTestState['status'], TextKey> = {
  init: 'micTest.initializing',
  listening: 'micTest.listening',
  heard: 'micTest.heard',
  'no-signal': 'micTest.noSignal',
  error: 'micTest.error',
};
const STATUS_COLOURS: Partial<Record<MicTestState['status'], string>> = {
  heard: 'success.main',
  error: 'error.main',
};

export const MicTest = ({
  onVerified,
  autoStart = true,
  showHeader = true,
  hideLabel = false,
  meter = 'bar',
  active = true,
}: Props) => {
  const t = useTranslate();
  const verified = useRef(onVerified);
  verified.current = onVerified;
  const [tester] = useState(() =>
    createMicTester({ startsByItself: autoStart, onVerified: () => verified.current?.() }),
  );
  const state = useSyncExternalStore(tester.subscribe, tester.get);
  useEffect(() => tester.open(), [tester]);
  useEffect(() => {
    if (!active && !autoStart) tester.stop();
  }, [active, autoStart, tester]);

  const { devices, selection, systemDefaultName, permission, running, level, status, errorText } = state;
  const isOn = running && permission === 'granted';
  const systemDefault = [t('micTest.systemDefault'), systemDefaultName].filter(Boolean).join(' — ');

  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', gap: 1.5, '& > button': { alignSelf: 'start' } }}>
      {showHeader && (
        <div>
          <Typography variant="h6" component="h3">
            {t('micTest.title')}
          </Typography>
          <Typography color="textSecondary">{t('micTest.hint')}</Typography>
        </div>
      )}
      <TextField
        select
        fullWidth
        label={hideLabel ? undefined : t('micTest.deviceLabel')}
        value={devices.length > 0 ? selection : ''}
        disabled={devices.length === 0}
        onChange={({ target }) => tester.select(target.value)}
        slotProps={{
          select: {
            displayEmpty: true,
            ...(hideLabel ? { SelectDisplayProps: { 'aria-label': t('micTest.deviceLabel') } } : {}),
          },
          inputLabel: { shrink: true },
        }}
      >
        {devices.length === 0 ? (
          <MenuItem value="">{t('micTest.noDevices')}</MenuItem>
        ) : (
          [
            <MenuItem key={SYSTEM_DEFAULT_MIC} value={SYSTEM_DEFAULT_MIC}>
              {systemDefault}
            </MenuItem>,
            ...devices.map(({ deviceId, label }) => (
              <MenuItem key={deviceId} value={deviceId}>
                {label || t('micTest.unnamedDevice')}
              </MenuItem>
            )),
          ]
        )}
      </TextField>
      {isOn && <MicMeter level={level} look={meter} />}
      {(isOn || status === 'error') && (
        <Typography
          role="status"
          data-status={status}
          sx={{
            color: STATUS_COLOURS[status] ?? 'text.secondary',
            // That look stands in the middle.
            textAlign: meter === 'pulse' ? 'center' : undefined,
          }}
        >
          {status === 'error' && errorText ? errorText : t(STATUS_TEXTS[status])}
        </Typography>
      )}
      {!isOn && (
        <AppButton className="main-btn-secondary" onClick={tester.start}>
          {t('micTest.startBtn')}
        </AppButton>
      )}
      {isOn && !autoStart && (
        <AppButton className="main-btn-secondary" onClick={tester.stop}>
          {t('micTest.stopBtn')}
        </AppButton>
      )}
    </Box>
  );
};
