import Box from '@mui/material/Box';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { adminGetEmailLogBody } from '#renderer/dashboard/data/adminActions.ts';
import type { EmailLog } from '#renderer/dashboard/data/adminRecords.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { errorMessage } from '#shared/plainError.ts';

/**
 * Without the policy the frame would load remote pictures, and tell their server who reads. Its links lead nowhere:
 * a frame that has left its text shows an error.
 */
const BEFORE = `<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; img-src data:">
<style>a { pointer-events: none !important }</style>`;

type Loaded = { body: string | null } | { error: string };

export const MailBodyDialog = ({ mail, onClose }: { mail: EmailLog; onClose(): void }) => {
  const t = useTranslate();
  const [loaded, setLoaded] = useState<Loaded | null>(null);
  useEffect(() => {
    let isOpen = true;
    adminGetEmailLogBody(mail.id).then(
      ({ body }) => isOpen && setLoaded({ body: body || null }),
      (error) => isOpen && setLoaded({ error: errorMessage(error) || 'error' }),
    );
    return () => {
      isOpen = false;
    };
  }, [mail.id]);

  const content = () => {
    if (!loaded) return <Loader />;
    if ('error' in loaded) return <Typography color="error">{loaded.error}</Typography>;
    if (loaded.body === null) return <Typography>{t('adminDashboard.emailLogs.noContent')}</Typography>;
    return (
      <Box
        component="iframe"
        title={mail.subject || t('adminDashboard.emailLogs.content')}
        sandbox=""
        srcDoc={BEFORE + loaded.body}
        sx={{
          display: 'block',
          width: '100%',
          height: '70vh',
          border: 0,
          borderRadius: 1,
          bgcolor: '#fff',
          colorScheme: 'light',
        }}
      />
    );
  };
  return (
    <Dialog open onClose={onClose} maxWidth="md" fullWidth>
      <DialogTitle>{mail.subject || t('adminDashboard.emailLogs.content')}</DialogTitle>
      <DialogContent>{content()}</DialogContent>
      <DialogActions>
        <AppButton className="main-btn-secondary" onClick={onClose}>
          {t('adminDashboard.emailLogs.close')}
        </AppButton>
      </DialogActions>
    </Dialog>
  );
};
