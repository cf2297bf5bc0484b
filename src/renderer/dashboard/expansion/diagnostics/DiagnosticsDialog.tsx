/** A link, or button, for those whose snippets don't expand: it shows what support would read, and sends it. */
import Close from '@mui/icons-material/Close';
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import IconButton from '@mui/material/IconButton';
import Link from '@mui/material/Link';
import TextField from '@mui/material/TextField';
import { useId, useRef, useState } from 'react';
import { getStatisticsData } from '#renderer/dashboard/data/statisticsActions.ts';
import { statisticsOf } from '#renderer/dashboard/data/statisticsReducer.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { getServerOffers } from '#renderer/foundation/actions/authActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { getTelemetryConsent } from '#renderer/foundation/telemetry/telemetryConsent.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { pause } from '#shared/pause.ts';
import { buildDiagnosticsReport, reportToText } from './report.ts';
import { refusalText, type SentTicket, sendTicket } from './sendTicket.ts';

interface Props {
  variant?: 'link' | 'button';
  /** The place where the user got stuck. */
  source?: string;
  className?: string;
  /** What the link says. */
  label?: string;
  onSent?(ticket: SentTicket): void;
}

/** Whoever opens this has trouble, perhaps with the service: the report goes without its numbers then. */
const PATIENCE_MS = 2000;

const readFlags = () => {
  try {
    return {
      hotkeyLinuxUnsupported: authService.getLocalStorageItem('hotkeyLinuxUnsupported'),
      linuxPureWayland: authService.getLocalStorageItem('linuxPureWayland'),
    };
  } catch {
    return {};
  }
};

export const DiagnosticsDialog = (props: Props) => {
  const { variant = 'link', source = 'unknown', className, label, onSent } = props;
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const user = useDashboard((state) => state.usersReducer.user);
  const resourcesCount = useDashboard((state) => state.resourcesReducer.resourcesCount);
  const locale = useDashboard((state) => state.settings.activeLocale);
  const known = useDashboard((state) => statisticsOf(state.statisticsReducer, state.usersReducer.user?.id));
  const [lines, setLines] = useState<string[]>([]);
  const [isOpen, setOpen] = useState(false);
  const [note, setNote] = useState('');
  const [error, setError] = useState('');
  /** There is somebody to read the report. */
  const [isAnswered, setAnswered] = useState(true);
  const [sending, setSending] = useState(false);
  const isSending = useRef(false);
  const titleId = useId();
  if (!user?.id) return null;
  const { id } = user;

  const open = async () => {
    const count = known ? undefined : dispatch(getStatisticsData(id));
    const inTime = <Value,>(value: Value) => Promise.race([value, pause(PATIENCE_MS).then(() => undefined)]);
    const [snapshot, counted, offers] = await Promise.all([
      ask('takeDiagnosticsSnapshot'),
      inTime(count),
      inTime(dispatch(getServerOffers()).catch(() => undefined)),
    ]);
    setAnswered(offers?.data?.data?.support !== false);
    setLines(
      buildDiagnosticsReport({
        snapshot,
        user,
        locale,
        source,
        // The count is 0 too as long as nobody has opened the library.
        resourcesCount: resourcesCount || null,
        statistics: known ?? counted?.data.data ?? undefined,
        consent: getTelemetryConsent(),
        localFlags: readFlags(),
      }),
    );
    setError('');
    setOpen(true);
    track('diagnostics_dialog_opened', { source });
  };

  const close = () => {
    if (!isSending.current) setOpen(false);
  };

  const send = async () => {
    if (isSending.current) return;
    isSending.current = true;
    setSending(true);
    setError('');
    let ticket: SentTicket | undefined;
    try {
      ticket = await sendTicket(user, t('diagnostics.ticketTitle'), reportToText(lines, note));
      dispatch(
        setSnackbarMessage(
          t(isAnswered ? 'diagnostics.sent' : 'diagnostics.kept', { id: String(ticket.id) }),
          'success',
        ),
      );
      track('diagnostics_sent', { source });
      setOpen(false);
      setNote('');
    } catch (failure) {
      setError(refusalText(failure) || t('diagnostics.failed'));
    } finally {
      isSending.current = false;
      setSending(false);
    }
    if (ticket) onSent?.(ticket);
  };

  return (
    <>
      {variant === 'button' ? (
        <AppButton className={className ?? 'main-btn-secondary'} onClick={() => void open()}>
          {t('diagnostics.button')}
        </AppButton>
      ) : (
        <Link
          component="button"
          type="button"
          {...(className ? { className } : { sx: { justifySelf: 'start', width: 'fit-content' } })}
          onClick={() => void open()}
        >
          {label ?? t('diagnostics.link')}
        </Link>
      )}
      <Dialog open={isOpen} onClose={close} maxWidth="sm" fullWidth aria-labelledby={titleId}>
        <DialogTitle id={titleId} sx={{ pr: 7 }}>
          {t('diagnostics.title')}
        </DialogTitle>
        <IconButton
          aria-label={t('common.closeAria')}
          disabled={sending}
          onClick={close}
          sx={{ position: 'absolute', top: 10, right: 10 }}
        >
          <Close />
        </IconButton>
        <DialogContent>
          <DialogContentText>{t('diagnostics.intro')}</DialogContentText>
          {!isAnswered && (
            <Alert severity="info" sx={{ mt: 2 }}>
              {t('diagnostics.nobodyAnswers', { page: t('nav.help') })}
            </Alert>
          )}
          <TextField
            label={t('diagnostics.noteLabel')}
            value={note}
            onChange={({ target }) => setNote(target.value)}
            disabled={sending}
            multiline
            minRows={2}
            maxRows={4}
            fullWidth
            autoFocus
            slotProps={{ htmlInput: { maxLength: 1000 } }}
            sx={{ my: 2 }}
          />
          <Box
            component="pre"
            tabIndex={0}
            sx={{
              m: 0,
              p: 1.5,
              border: 1,
              borderColor: 'divider',
              borderRadius: 1,
              fontSize: '1.2rem',
              whiteSpace: 'pre-wrap',
              overflowWrap: 'anywhere',
            }}
          >
            {lines.join('\n')}
          </Box>
          {error && (
            <Alert severity="error" sx={{ mt: 2 }}>
              {error}
            </Alert>
          )}
        </DialogContent>
        <DialogActions>
          <AppButton className="main-btn-secondary" disabled={sending} onClick={close}>
            {t('diagnostics.cancel')}
          </AppButton>
          <AppButton className="main-btn-primary" disabled={sending} onClick={() => void send()}>
            {t('diagnostics.send')}
          </AppButton>
        </DialogActions>
      </Dialog>
    </>
  );
};
