/** Draws the overlay; everything it knows comes from the controller. */
import CloseIcon from '@mui/icons-material/Close';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import { styled } from '@mui/material/styles';
import Tooltip from '@mui/material/Tooltip';
import { useTranslate } from '../foundation/translation.tsx';
import { type OverlayContent, overlayContent, type TimerRow } from './overlayContent.ts';
import type { OverlayState } from './overlayState.ts';
import { WhisperWaveform } from './WhisperWaveform.tsx';

const Panel = styled('main')(({ theme }) => ({
  position: 'relative',
  display: 'flex',
  flexDirection: 'column',
  justifyContent: 'center',
  boxSizing: 'border-box',
  height: '100vh',
  overflow: 'hidden',
  border: `1px solid ${theme.palette.divider}`,
  background: theme.palette.background.default,
  color: theme.palette.text.primary,
  fontSize: '1.3rem',
  lineHeight: 1.35,
  userSelect: 'none',
}));

const Line = styled('div')({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 10,
  padding: '0 14px',
  textAlign: 'center',
});

const Row = styled('div')(({ theme }) => ({
  display: 'grid',
  gridTemplateColumns: '1fr auto 1fr',
  padding: '0 12px 6px',
  color: theme.palette.text.secondary,
  fontSize: '1.2rem',
  fontVariantNumeric: 'tabular-nums',
  '&.approaching-limit': { color: theme.palette.error.main },
  '& > :last-child': { textAlign: 'right' },
}));

const Notice = styled('div')(({ theme }) => ({
  position: 'absolute',
  inset: 0,
  display: 'flex',
  flexDirection: 'column',
  justifyContent: 'center',
  padding: '0 14px',
  background: theme.palette.background.default,
  textAlign: 'center',
  fontSize: '1.2rem',
}));

const Timer = ({ credits, time, countdown, isApproachingLimit }: TimerRow) => (
  <Row className={isApproachingLimit ? 'approaching-limit' : ''}>
    <span>{credits}</span>
    <span>{time}</span>
    <span>{countdown}</span>
  </Row>
);

const Spinner = () => <CircularProgress size={18} aria-hidden="true" sx={{ flexShrink: 0 }} />;

interface Props {
  state: OverlayState;
  onCloseRecovery(): void;
  onSilentFramesDetected(frames: number): void;
}

const Content = ({
  content,
  state,
  onCloseRecovery,
  onSilentFramesDetected,
}: Props & { content: OverlayContent }) => {
  const t = useTranslate();
  if (content.kind === 'waveform')
    return (
      <>
        <WhisperWaveform
          analyser={state.analyser}
          isActive={content.isActive}
          mode={state.audioVizMode}
          onSilentFramesDetected={onSilentFramesDetected}
        />
        {content.timer && <Timer {...content.timer} />}
      </>
    );
  if (content.kind === 'error') return <Line role="alert">{content.message}</Line>;
  if (content.kind === 'processing')
    return (
      <>
        {content.message && <Line sx={{ mb: 0.75 }}>{content.message}</Line>}
        <Line role="status">
          <Spinner />
          {content.progress}
        </Line>
      </>
    );
  return (
    <Line role="status">
      <Spinner />
      {content.message}
      {content.kind === 'recovery' && (
        <Tooltip title={t('whisper.cancelRecoveryAndClose')}>
          <IconButton size="small" aria-label={t('whisper.cancelRecoveryAndClose')} onClick={onCloseRecovery}>
            <CloseIcon fontSize="small" />
          </IconButton>
        </Tooltip>
      )}
    </Line>
  );
};

export const WhisperOverlayUI = (props: Props) => {
  const t = useTranslate();
  const { inlineNotice } = props.state;
  return (
    <Panel>
      <Content {...props} content={overlayContent(props.state, t)} />
      {inlineNotice && (
        <Notice role="status">
          {inlineNotice.title && <strong>{inlineNotice.title}</strong>}
          {inlineNotice.message}
        </Notice>
      )}
    </Panel>
  );
};
